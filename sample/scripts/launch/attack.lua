-- The boot script, except that a time attack takes its options from "attack.options", in which the AI drives the laps.
timeAttackOptions = "attack"
dofile("LaunchScripts/e3boot.lub")
