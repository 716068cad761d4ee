export function CitationGroup({ citeIds }: { citeIds: readonly string[] }) {
  return citeIds.join(' ');
}
