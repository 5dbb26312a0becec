# Controllers that come and go, one of them a wheel.
source "$(dirname "$0")/common.bash"

export CORVANTA_CLOCK=stepped CORVANTA_SCRIPT=$(dirname "$0")/../devices/plugging.txt
run 0 LaunchScripts/devices.lub
tail -n 3 "$work/output" >"$work/lines"
same lines <<'END'
wheel(0/0) pad(0/0)
wheel(0/0) pad(0/0) pad(1/0)
pad(0/0) pad(1/0)
END
