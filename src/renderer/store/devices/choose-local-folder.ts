let isAsking = false;

/** Opens the desktop's dialog. Null when the user chooses no folder, and while an earlier dialog is still open. */
export async function chooseLocalFolder(message: string): Promise<string | null> {
  if (isAsking) return null;
  isAsking = true;
  try {
    const properties = ['openDirectory', 'createDirectory'] as const;
    const { canceled, filePaths } = await desktopBridge.showOpenDialog({ message, properties: [...properties] });
    return canceled ? null : (filePaths[0] ?? null);
  } catch (error) {
    console.warn('[devices] no folder dialog', error);
    return null;
  } finally {
    isAsking = false;
  }
}
