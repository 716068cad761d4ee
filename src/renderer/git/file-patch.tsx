import { unseenChanges } from '@vorn/client-core/text/text-form';
import { useMemo } from 'react';
import { PatchBlock } from '../code/patch-block';
import { BodyNote } from './body-note';

/** The patch of a file, with what has changed in it though the lines look the same. */
export function FilePatch({ name, patch }: { name: string; patch: string }) {
  const unseen = useMemo(() => {
    const lines = patch.slice(patch.search(/^@@/m)).split('\n');
    const [before, after] = ['-', '+'].map((sign) =>
      lines.flatMap((line) => (line.startsWith(sign) ? `${line.slice(1)}\n` : [])).join(''),
    );
    return unseenChanges(before ?? '', after ?? '').join(' ');
  }, [patch]);
  return (
    <>
      <PatchBlock name={name} patch={patch} />
      {unseen && <BodyNote>{unseen}</BodyNote>}
    </>
  );
}
