import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useDeferredLoading } from '../components/ui/motion/loading';
import { HeaderButton } from './header-button';

/** Files that change often are read anew all the time, which is nobody's concern. */
const SLOW_MS = 500;

interface RefreshButtonProps {
  label: string;
  /** What shows is being read anew, whoever asked for it. */
  isRefreshing?: boolean;
  disabled?: boolean;
  /** Reads what shows anew, and may tell when that is done. */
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
