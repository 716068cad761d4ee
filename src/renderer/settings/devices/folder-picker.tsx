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
}

/** A field for the folder of this machine in which new threads work. */
export function FolderPicker({ 'aria-label': name, value, onChange, disabled = false }: FolderPickerProps) {
  const label = value ? truncateMiddlePath(homeTilde(value)) : 'Choose folder...';
  const choose = async () => {
    const path = await chooseLocalFolder('Select default working directory');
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
