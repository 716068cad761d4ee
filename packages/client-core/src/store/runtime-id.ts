let nextRuntimeId = 0;

/** Names a session runtime. Screens are built anew for each, so no id ever comes twice. */
export function mintRuntimeId() {
  nextRuntimeId += 1;
  return `session-${nextRuntimeId}`;
}
