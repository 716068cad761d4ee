import { homeTilde, truncateMiddlePath } from '@vorn/gateway-api/paths';
import { Folder, FolderOpen } from 'lucide-react';
import { ActionButton } from '../../components/ui/page/action-button';
import { chooseLocalFolder } from '../../store/devices/choose-local-folder';

interface FolderPickerProps {
  /** Says what the folder is for. */
  'aria-label': string;
  value: string | null;
  onChange(path: string): void;
  disabled?: boolean;
  /** The title of the desktop's dialog. */
  message?: string;
  placeholder?: string;
}

/** A field for a folder of this machine. */
export function FolderPicker({
  'aria-label': name,
  value,
  onChange,
  disabled = false,
  message = 'Select working directory',
  placeholder = 'Choose folder...',
}: FolderPickerProps) {
  const label = value ? truncateMiddlePath(homeTilde(value)) : placeholder;
  const choose = async () => {
    const path = await chooseLocalFolder(message);
    if (path !== null) onChange(path);
  };
  return (
    <ActionButton
      icon={value ? FolderOpen : Folder}
      iconPosition="start"
      minWidth="160px"
      maxWidth="240px"
      label={label}
      aria-label={`${name} ${label}`}
      disabled={disabled}
      onClick={() => void choose()}
    />
  );
}
