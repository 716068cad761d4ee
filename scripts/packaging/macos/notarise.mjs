import { runOrThrow } from '../run-or-throw.mjs';

/** The tool asks for the password, as on a terminal: in its arguments, every account of the machine could read it. */
const submission = `
set timeout -1
spawn -noecho xcrun notarytool submit [lindex $argv 0] --apple-id $env(APPLE_ID) --team-id $env(APPLE_TEAM_ID) --wait
expect {
  -nocase "password" { send -- "$env(APPLE_APP_SPECIFIC_PASSWORD)\\r"; expect eof }
  eof {}
}
puts stderr $expect_out(buffer)
exit [lindex [wait] 3]
`;

/** Has Apple look through the application in an archive, and puts the result into it: it opens without a warning then. */
export function notarise(application, archive) {
  runOrThrow('expect', ['-f', '-', archive], submission);
  runOrThrow('xcrun', ['stapler', 'staple', application]);
}
