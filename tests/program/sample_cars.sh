# The sample disc's check loads the cars: it finds a damaged mesh, and a swap whose texture no model loads.
source "$(dirname "$0")/sample_check.bash"

echo "Strut_L 0" >cars/corrin/corrin.wad/corrin.fwing.pkt
sed -i '/livery2/d' cars/heritage/heritage.wad/*.txt
check 1
diff -u - faults <<'END'
cars/corrin/corrin.fwing.officialdriver1 doesn't load
cars/corrin/corrin.fwing.officialdriver2 doesn't load
cars/corrin/corrin.fwing.unbranded doesn't load
cars/heritage/heritage.officialdriver2 doesn't show cars/heritage/livery2.mip
cars/heritage/heritage.nose.officialdriver2 doesn't show cars/heritage/livery2.mip
cars/heritage/heritage.fwing.officialdriver2 doesn't show cars/heritage/livery2.mip
cars/heritage/heritage.rwing.officialdriver2 doesn't show cars/heritage/livery2.mip
END
