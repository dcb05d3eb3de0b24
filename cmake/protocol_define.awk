# Writes ProtocolDefine.h from data/schema/messages.tsv: a constant for each group and for each message.
BEGIN {
  FS = "\t"
  print "// The messages of the game server by name. Made from data/schema/messages.tsv."
  print "#pragma once\n"
  print "#include \"platform/net/messageid.h\"\n"
  print "namespace ProtocolDefine {"
}
FNR > 1 {
  if (!($4 in groups)) {
    groups[$4]
    print "constexpr int MAIN_" $4 " = " $2 ";"
  }
  name = $4 "_" $5
  if (!(name in messages)) {
    messages[name]
    print "constexpr MessageId " name "{" $2 ", " $3 "};"
  }
}
END { print "}  // namespace ProtocolDefine" }
