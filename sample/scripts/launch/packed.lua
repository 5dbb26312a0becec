return "packed"
