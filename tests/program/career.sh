# A career without a lap ends with a dismissal, and lasts its five seasons. One that is driven well leads to a race seat.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped

run 0 LaunchScripts/career.lub
if grep "I'm all out" "$work/output"; then exit 1; fi  # of the boot script's Lua pool
only '^(career|season|[0-9]+/[0-9]+/[0-9]+ )' told
sed -i -E 's|^[0-9]+/[0-9]+/||; s/champion [a-z]+$/champion KEY/' "$work/told"
sed '/target/,$d' "$work/told" >"$work/idle"
same idle <<END
career without a lap
2004 test driver of jorvale
2004 dismissed
season 1: 18 races, champion KEY
season 2: 18 races, champion KEY
season 3: 18 races, champion KEY
season 4: 18 races, champion KEY
season 5: 18 races, champion KEY
END
sed '1,/target/d' "$work/told" >"$work/driven"
grep -q '^2004 second driver of ' "$work/driven"
if grep dismissed "$work/driven"; then exit 1; fi
