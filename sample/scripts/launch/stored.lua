return "stored"
