import { useState } from 'react';

/**
 * Returns the value to show, and a function that changes it. A new value shows at once; when `save` has ended, `stored`
 * shows again.
 */
export function useChosen<Value>(stored: Value, save: (value: Value) => Promise<boolean>) {
  const [latest, setLatest] = useState<{ value: Value } | null>(null);
  const choose = async (value: Value) => {
    const choice = { value };
    setLatest(choice);
    const isSaved = await save(value);
    setLatest((current) => (current === choice ? null : current));
    return isSaved;
  };
  return [latest ? latest.value : stored, choose] as const;
}
