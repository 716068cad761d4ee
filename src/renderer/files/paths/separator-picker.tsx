import { useState } from 'react';
import { asOneClick } from '../../components/ui/clicks/double-clicks';
import { Dropdown } from '../../components/ui/menus/dropdown';
import type { EntryKind } from '../../store/files/outcomes';
import { PathPicker } from './path-picker';
import { sideWithRoom } from './side-with-room';

interface SeparatorPickerProps {
  /** Null for this machine. */
  deviceId: string | null;
  rootPath: string;
  currentName?: string;
  directoriesOnly?: boolean;
  onOpen(path: string, kind: EntryKind): void;
}

/** A "/" in a path. Its menu lists what lies beside the name that follows. */
export function SeparatorPicker(picker: SeparatorPickerProps) {
  const [side, setSide] = useState<'below' | 'above'>('below');
  return (
    <Dropdown
      align="left"
      menuWidth={300}
      placement={side}
      trigger={({ ref, open, toggle }) => (
        <button
          ref={ref}
          type="button"
          aria-label={`Browse ${picker.rootPath}`}
          aria-expanded={open}
          onClick={asOneClick(({ currentTarget }) => {
            setSide(sideWithRoom(currentTarget));
            toggle();
          })}
          className="text-faint hover:text-highlight hover:bg-surface-hover aria-expanded:bg-surface-hover aria-expanded:text-highlight rounded-small h-6 w-4 shrink-0 -outline-offset-2"
        >
          /
        </button>
      )}
    >
      <PathPicker {...picker} isTall={side === 'above'} />
    </Dropdown>
  );
}
