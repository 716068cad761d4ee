/** The application's menu as the main process describes it. */

export interface Menu {
  title: string;
  entries: MenuEntry[];
}

export type MenuEntry =
  | 'separator'
  | StandardItem
  /** Labelled by the shell, too; but only the application knows what has to end. */
  | { standard: 'quit'; run(): void }
  | {
      label: string;
      /**
       * Taken from every page. Modifiers stand in the order Ctrl, Meta, Alt, Shift: "Ctrl+Shift+KeyN", "Meta+Comma".
       * A letter or punctuation mark means the key that types it on the user's keyboard.
       */
      shortcut?: string;
      /** Only the shortcut exists. */
      hidden?: true;
      run(): void;
    };

/** An item that every application has: the shell knows its label and shortcut, and does its work. */
export type StandardItem =
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'selectAll'
  | 'reload'
  | 'toggleDeveloperTools'
  | 'actualSize'
  | 'zoomIn'
  | 'zoomOut'
  | 'toggleFullScreen'
  | 'minimize'
  | MacItem;

/** Only the menu bar of macOS has these. */
export type MacItem = 'about' | 'services' | 'hide' | 'hideOthers' | 'showAll' | 'zoom' | 'bringAllToFront';
