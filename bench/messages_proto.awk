# Writes the two messages of protocol_bench.cpp as Protocol Buffers, with the fields of data/schema/messages.tsv.
BEGIN {
  FS = "\t"
  type["int"] = "int32"; type["String"] = "string"; type["boolean"] = "bool"; type["byte[]"] = "bytes"
  print "syntax = \"proto3\";\npackage proto;"
}
$1 == "reply" && ($5 == "RoleActorLoginOk" || $5 == "GetPackListOk") {
  print "message " $5 " {"
  n = split($6, fields, " ")
  for (i = 1; i <= n; i++) {
    split(fields[i], field, ":")
    list = field[2] != "byte[]" && sub(/\[\]/, "", field[2])
    print "  " (list ? "repeated " : "") type[field[2]] " " field[1] " = " i ";"
  }
  print "}"
}
