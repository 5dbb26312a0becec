# Every team's car gets a game of its own, and none lacks a file.
source "$(dirname "$0")/common.bash"

CORVANTA_CLOCK=stepped CORVANTA_VIDEO=blind run 0 LaunchScripts/cars.lub
only '^car: |^(carwad:|[Cc]ars/|sourceimages/).* is (missing|damaged)' lines
printf 'car: %s\n' aldermor brightwr corrin dunmarsh estavel feldspar graywick halvane isenby jorvale heritage studio |
    same lines || exit 1
[ "$(grep -c ', 1 cars, ' "$work/output")" -eq 12 ] || { echo "not twelve games of one car"; exit 1; }
