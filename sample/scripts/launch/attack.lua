-- The boot script, but that a time attack takes its options from "attack.options": the AI drives the laps.
timeAttackOptions = "attack"
dofile("LaunchScripts/e3boot.lub")
