export function EmbeddedReferenceCards({ citeKeys }: { citeKeys: readonly string[] }) {
  return <p>{citeKeys.join(' ')}</p>;
}
