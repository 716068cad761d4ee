/*
 * Shows a device as a menu row with its icon and title. The caller decides which row is marked as
 * current, and what choosing one does.
 */
import type { VDevice } from '@vorn/gateway-api/devices';
import { deviceTitle } from '@vorn/toolbox-protocol/device-display';
import { deviceIconFor } from '../../components/ui/device-circles/device-icons';
import { MenuRow } from '../../components/ui/menus/menu-rows';

interface DeviceMenuRowProps {
  device: VDevice;
  isCurrent: boolean;
  onSelect(): void;
}

export function DeviceMenuRow({ device, isCurrent, onSelect }: DeviceMenuRowProps) {
  const Icon = deviceIconFor(device);
  return <MenuRow icon={<Icon size={14} />} label={deviceTitle(device)} isSelected={isCurrent} onClick={onSelect} />;
}
