import { useState } from 'react';
import { Button } from './button';

/** Is busy until `onRetry` has ended. */
export function RetryButton({ onRetry }: { onRetry(): Promise<void> }) {
  const [isTrying, setIsTrying] = useState(false);
  const retry = async () => {
    setIsTrying(true);
    await onRetry();
    setIsTrying(false);
  };
  return (
    <Button busy={isTrying} onClick={retry}>
      Try again
    </Button>
  );
}
