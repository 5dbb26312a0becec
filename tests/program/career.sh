# A career runs over five seasons by its rules, with simulated weekends.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped

run 0 LaunchScripts/career.lub
only '^(season|career)' seasons
sed -i -E 's/champion [a-z]+$/champion KEY/' "$work/seasons"
same seasons <<END
season 1: 18 races, champion KEY
season 2: 18 races, champion KEY
season 3: 18 races, champion KEY
season 4: 18 races, champion KEY
season 5: 18 races, champion KEY
career over after 90 races
END
