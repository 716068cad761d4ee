import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useDeferredLoading } from '../components/ui/motion/loading';
import { HeaderButton } from './header-button';

/** The icon spins only if a refresh takes longer: files that change often are read all the time. */
const SLOW_MS = 500;

interface RefreshButtonProps {
  label: string;
  /** The content is being read again, whoever asked for it. */
  isRefreshing?: boolean;
  disabled?: boolean;
  /** Reads the content again. May return a promise that resolves when that is done. */
  onRefresh(): Promise<void> | void;
}

export function RefreshButton({ label, isRefreshing = false, disabled, onRefresh }: RefreshButtonProps) {
  const [asked, setAsked] = useState(0);
  const isSlow = useDeferredLoading(isRefreshing || asked > 0, SLOW_MS);
  const refresh = async () => {
    setAsked((count) => count + 1);
    await onRefresh();
    setAsked((count) => count - 1);
  };
  return (
    <HeaderButton
      icon={RefreshCw}
      label={label}
      disabled={disabled}
      iconClassName={isSlow ? 'animate-spin' : ''}
      onClick={() => void refresh()}
    />
  );
}
