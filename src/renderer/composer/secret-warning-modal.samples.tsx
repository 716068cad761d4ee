import { useState } from 'react';
import { Button } from '../components/ui/controls/button';
import { SecretWarningModal } from './secret-warning-modal';

export const title = 'Before a secret is sent';

export default function SecretWarningSamples() {
  const [isOpen, setIsOpen] = useState(false);
  const close = () => setIsOpen(false);
  return (
    <>
      <Button onClick={() => setIsOpen(true)}>Send a private key</Button>
      {isOpen && <SecretWarningModal onConfirm={close} onCancel={close} />}
    </>
  );
}
