# The sample disc's check finds records that are listed but missing, and elements that a record lacks.
samplegen=$(dirname "$1")/sample/samplegen
made=$(dirname "$1")/sample
rm -rf "$2" && mkdir -p "$2" && cd "$2" || exit 1

cp -r "$made"/{countries,drivers,teams,tracks}.xml "$made"/{Countries,Drivers,Teams,Tracks,Strategy,Dynamics,furniture} .
rm Teams/corrin.xml
sed -i '/<titles>/d' Drivers/wyre.xml
sed -i '/<Strat50pc_3_StopLap_2>/d' Strategy/polder.xml
sed -i '/<BumpStop>/d' Dynamics/Suspension/polder.xml
rm Dynamics/FakeTimes/suonio.xml furniture/models/breakables.furn_pit.loc
sed -i 's/<Engine>estavel/<Engine>corrin/' Dynamics/Teams/teams.xml
echo "a.wad" > disc.txt

"$samplegen" check disc.txt . > log 2> errors && { echo "no fault was found"; exit 1; }
grep -v '^Countries/ ' errors > faults  # the team without a record has no country either
diff -u - faults <<'END'
Teams/corrin is listed, but there is no such record
Drivers/wyre has no element titles
Strategy/polder has no element Strat50pc_3_StopLap_2
estavel has no gearboxes: they are looked for under its engine's name, corrin
Dynamics/Suspension/polder has no element BumpStop
Dynamics/FakeTimes/suonio is missing
pit has no model that a car could touch
END
