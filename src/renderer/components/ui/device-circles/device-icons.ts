import type { VDevice } from '@vorn/gateway-api/devices';
import { type DeviceKind, deviceKindFor } from '@vorn/toolbox-protocol/device-display';
import { Cloud, HardDrive, Laptop, type LucideIcon, Monitor, Server, Smartphone } from 'lucide-react';

export const DEVICE_ICONS: Record<DeviceKind, LucideIcon> = {
  laptop: Laptop,
  desktop: Monitor,
  phone: Smartphone,
  cloud: Cloud,
  server: Server,
};

/** Returns a disk when no device is known. */
export const deviceIconFor = (device?: VDevice | null) => (device ? DEVICE_ICONS[deviceKindFor(device)] : HardDrive);
