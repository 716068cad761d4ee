import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { MonoPill } from '../../components/ui/controls/mono-pill';
import { useFileLink } from '../../store/file-link';
import { firstText } from '../first-text';

interface PathPillProps {
  text: string;
  maxWidth?: number;
  /** Missing while there is nothing to open. */
  onOpen?: () => void;
}

/** A path, or another detail of a call. */
export function PathPill({ text, maxWidth, onOpen }: PathPillProps) {
  if (!onOpen) return <MonoPill maxWidth={maxWidth}>{text}</MonoPill>;
  return (
    <button type="button" aria-label={`Open ${text}`} onClick={onOpen} className="rounded-small flex min-w-0">
      <MonoPill maxWidth={maxWidth} className="hover:text-highlight hover:underline">
        {text}
      </MonoPill>
    </button>
  );
}

/** Returns what clicks on the paths of a call do. A path opens only on the one device that is known to have it. */
export function usePathOpeners({ name, args, target }: ToolCallInfo) {
  const openers = useFileLink();
  const openerFor = (deviceId: string | undefined, path: string | null = null, kind: 'file' | 'directory' = 'file') =>
    openers && deviceId !== undefined && path !== null
      ? () => openers.openFileOnDevice(deviceId, path, kind)
      : undefined;
  const file = deviceFileTarget({ name, args });
  const transfer = target?.type === 'transfer' ? target : undefined;
  return {
    openTarget: openerFor(target?.type === 'single' ? target.device_id : undefined, file?.path, file?.kind),
    openSource: openerFor(transfer?.source_device_id, firstText(args.source)),
    openDestination: openerFor(transfer?.destination_device_id, firstText(args.destination)),
  };
}

const FILE_TARGET_KINDS = new Map<string, 'file' | 'directory'>([
  ['read_file', 'file'],
  ['delete_file', 'file'],
  ['copy_blob', 'file'],
  ['list_files', 'directory'],
  ['set_workdir', 'directory'],
  ['grep', 'directory'],
  ['search_files', 'directory'],
]);

/** Returns the file or folder that a file tool works on. */
export function deviceFileTarget({ name, args }: Pick<ToolCallInfo, 'name' | 'args'>) {
  const kind = FILE_TARGET_KINDS.get(name);
  const path = args.path ?? args.file_path ?? args.directory ?? (name === 'copy_blob' ? args.destination : null);
  return kind && typeof path === 'string' && path !== '' ? { path, kind } : null;
}
