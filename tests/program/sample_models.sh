# The sample disc's check finds textures that models ask for in vain or that are too large, and models with
# other numbers of triangles than they should have.
source "$(dirname "$0")/sample_check.bash"

sed -i 's/^nose .*/nose | 180 | 61/' tables/shapes.txt
truncate -s 500000 cars/aldermor/livery1.mip
cat >disc.txt <<'END'
a.wad
    pack  cars/aldermor/livery1.mip  cars/aldermor/livery1.mip
    store cars/one.wad               one.wad
cars/one.wad
    pack  one.nose.lod  cars/aldermor/aldermor.wad/aldermor.nose.lod
    pack  one.nose.txt  cars/aldermor/aldermor.wad/aldermor.nose.txt
END
check 1
diff -u - faults <<'END'
cars/aldermor/livery1.mip is too large: 500000 bytes
one.nose.lod asks for a texture that isn't there: cars/textures/carbon.mip
one.nose.lod has other triangles than tables/shapes.txt says: 180 and 60
one.nose.txt asks for a texture that isn't there: cars/aldermor/livery0.mip
one.nose.txt asks for a texture that isn't there: cars/aldermor/livery2.mip
one.nose.txt asks for a texture that isn't there: cars/textures/carbon.mip
END
