/** The text of a Linux desktop entry. Keys whose value is null are left out. */
export function desktopEntry(values: Record<string, string | null>): string {
  const lines = Object.entries(values).flatMap(([key, value]) =>
    value === null ? [] : `${key}=${escapeValue(value)}`,
  );
  return `${['[Desktop Entry]', ...lines].join('\n')}\n`;
}

function escapeValue(text: string) {
  return text.replaceAll('\\', '\\\\').replaceAll('\n', '\\n');
}

/** One word of an "Exec" line. */
export function escapeExecPath(path: string): string {
  if (/^[A-Za-z0-9_./-]+$/.test(path)) return path;
  return `"${path.replace(/["`$\\]/g, '\\$&').replaceAll('%', '%%')}"`;
}
