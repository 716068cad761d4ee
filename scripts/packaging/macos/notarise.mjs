import { runOrThrow } from '../run-or-throw.mjs';

/** Enters the password when the tool asks for it. As an argument, every account of the machine could read it. */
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

/** Has Apple check the application, and attaches the result to it. The application then opens without a warning. */
export function notarise(application, archive) {
  runOrThrow('expect', ['-f', '-', archive], submission);
  runOrThrow('xcrun', ['stapler', 'staple', application]);
}
