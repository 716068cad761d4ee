import type { CatalogEntry } from '@vorn/gateway-api/integrations';
import { Modal } from '../../components/ui/dialogs/modal';
import type { ConnectionTone } from './connection-tone';

interface PluginModalProps {
  entry: CatalogEntry;
  tone: ConnectionTone;
  onClose(): void;
}

export const PluginModal = ({ entry, onClose }: PluginModalProps) => (
  <Modal onClose={onClose}>{entry.displayName}</Modal>
);
