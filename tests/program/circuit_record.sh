# A circuit's own table lists the elements in which the record of its track differs from the others.
tools=$(dirname "$1")/sample
sources=$(realpath "$(dirname "$0")/../../sample")
rm -rf "$2" && mkdir -p "$2" && cd "$2" || exit 1
cp -r "$sources"/{tables,circuits} .
printf '[record]\nelement | value\nPitLaneSpeedLimit | 60\n' >>circuits/torremar/circuit.txt
"$tools/make_tracks" track torremar made || exit 1
grep '<PitLaneSpeedLimit>60</PitLaneSpeedLimit>' made/Tracks/torremar.xml || exit 1

echo 'PitLaneSpeed | 60' >>circuits/torremar/circuit.txt
if "$tools/make_tracks" track torremar made; then
    echo "It takes a figure that no record has"
    exit 1
fi
