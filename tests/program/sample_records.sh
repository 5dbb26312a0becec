# The sample disc's check finds records that are listed but missing, and elements that a record lacks.
source "$(dirname "$0")/sample_check.bash"

rm Teams/corrin.xml
sed -i '/<titles>/d' Drivers/wyre.xml
sed -i '/<Strat50pc_3_StopLap_2>/d' Strategy/polder.xml
sed -i '/<BumpStop>/d' Dynamics/Suspension/polder.xml
rm Dynamics/FakeTimes/suonio.xml furniture/breakables.wad/breakables.furn_pit.loc
sed -i 's/<Engine>estavel/<Engine>corrin/' Dynamics/Teams/teams.xml
sed -i '/^ *serralum$/d' tracks.xml
check 1
diff -u - faults <<'END'
Countries/ is listed, but there is no such record
Teams/corrin is listed, but there is no such record
Drivers/wyre has no element titles
Strategy/polder has no element Strat50pc_3_StopLap_2
17 tracks are loaded, but the tables have 18
14 countries are loaded, but the tables have 13
estavel has no gearboxes: they are looked for under its engine's name, corrin
Dynamics/Suspension/polder has no element BumpStop
Dynamics/FakeTimes/suonio is missing
pit has no model that a car could touch
END
