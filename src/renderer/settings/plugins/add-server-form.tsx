import type { ConnectResult } from '@vorn/client-core/integrations/integrations-slice';
import type { CatalogEntry, CustomServerInput } from '@vorn/gateway-api/integrations';
import { Modal } from '../../components/ui/dialogs/modal';

interface AddServerFormProps {
  onConnectCustom(input: CustomServerInput, authMode: CatalogEntry['authMode']): Promise<ConnectResult>;
  onClose(): void;
}

export const AddServerForm = ({ onClose }: AddServerFormProps) => <Modal onClose={onClose}>Add MCP server</Modal>;
