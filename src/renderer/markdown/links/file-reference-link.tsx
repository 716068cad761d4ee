import { parseFileReference } from '@vorn/gateway-api/markers';
import { basename, dirLabel } from '@vorn/gateway-api/paths';
import { DEVICE_ICONS } from '../../components/ui/device-circles/device-icons';
import { useFileLink } from '../../store/file-link';
import { LINK_LOOK } from './link-look';
import { LinkTooltip } from './link-tooltip';

/** A link to a file. It is plain text where nothing can be opened, or when the user has no such device. */
export function FileReferenceLink({ spec }: { spec: string }) {
  const openers = useFileLink();
  const { device, path } = parseFileReference(spec) ?? { device: null, path: spec };
  const isDirectory = /[/\\]$/.test(path);
  const label = isDirectory ? dirLabel(path) : basename(path);
  const owner = device === null ? null : openers?.resolveDeviceSlug(device);
  if (!openers || (device !== null && !owner)) return label;

  const open = () => {
    if (owner) openers.openFileOnDevice(owner.deviceId, path, isDirectory ? 'directory' : 'file');
    else openers.openFile(path);
  };
  return (
    <LinkTooltip destination={path} label={label} icon={owner ? DEVICE_ICONS[owner.kind] : undefined}>
      <button type="button" onClick={open} className={`${LINK_LOOK} text-left wrap-anywhere`}>
        {label}
      </button>
    </LinkTooltip>
  );
}
