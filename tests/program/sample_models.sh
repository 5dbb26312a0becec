# The sample disc's check finds textures that models ask for in vain or that are too large, and models with
# other numbers of triangles than they should have.
samplegen=$(dirname "$1")/sample/samplegen
made=$(dirname "$1")/sample
tables=$(dirname "$0")/../../sample/tables
rm -rf "$2" && mkdir -p "$2/tables" && cd "$2" || exit 1

cp "$made"/cars/aldermor/{aldermor.nose.*,livery1.mip} .
sed 's/^nose .*/nose | 180 | 61/' "$tables/shapes.txt" > tables/shapes.txt
truncate -s 500000 livery1.mip
cat > disc.txt <<'END'
a.wad
    pack  cars/aldermor/livery1.mip  livery1.mip
    store cars/one.wad               one.wad
cars/one.wad
    pack  one.nose.lod  aldermor.nose.lod
    pack  one.nose.txt  aldermor.nose.txt
END

"$samplegen" check disc.txt . > log 2> errors && { echo "no fault was found"; exit 1; }
diff -u - errors <<'END'
cars/aldermor/livery1.mip is too large: 500000 bytes
one.nose.lod asks for a texture that isn't there: cars/textures/carbon.mip
one.nose.lod has other triangles than tables/shapes.txt says: 180 and 60
one.nose.txt asks for a texture that isn't there: cars/textures/carbon.mip
END
