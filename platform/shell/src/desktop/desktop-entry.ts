/** The text of a Linux desktop entry. Keys whose value is null are left out. */
export function desktopEntry(values: Record<string, string | null>): string {
  const lines = Object.entries(values).flatMap(([key, value]) =>
    value === null ? [] : `${key}=${escapeValue(value)}`,
  );
  return `${['[Desktop Entry]', ...lines].join('\n')}\n`;
}

function escapeValue(value: string): string {
  return value.replaceAll('\\', '\\\\').replaceAll('\n', '\\n').replaceAll('\r', '\\r');
}

/** One argument of an "Exec" line: quoted where a plain one would be misread. */
export function escapeExecPath(path: string): string {
  if (/^[A-Za-z0-9_./-]+$/.test(path)) return path;
  return `"${path.replace(/["`$\\]/g, '\\$&').replaceAll('%', '%%')}"`;
}
