import { EmbeddedIssueCards } from '../../references/issue-cards';
import { referenceTarget, webOpener } from '../../references/open-reference';
import { EmbeddedPRCards } from '../../references/pull-request-cards';
import { ReferenceCard, ReferenceRow } from '../../references/reference-card';
import { sortByKind } from './cited-things';
import { useResolvedReferences } from './resolved-references';
import { SiteLine } from './site-line';
import type { WebHit } from './web-hit';

/** A paragraph of nothing but citations, drawn as cards. */
export function EmbeddedReferenceCards({ citeKeys }: { citeKeys: readonly string[] }) {
  const { items, fallback } = useResolvedReferences(citeKeys);
  const { issues, prs, hits } = sortByKind(items);
  return (
    <div className="my-3 flex flex-col gap-2">
      <EmbeddedIssueCards issues={issues.map(({ issue }) => issue)} refKeys={issues.map(({ refKey }) => refKey)} />
      <EmbeddedPRCards prs={prs.map(({ pr }) => pr)} refKeys={prs.map(({ refKey }) => refKey)} />
      {hits.map((hit, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: one thing can be cited twice
        <SourceCard key={`${hit.cite_id || hit.url}-${index}`} hit={hit} />
      ))}
      {fallback && <p>{fallback}</p>}
    </div>
  );
}

/** A cited page. */
const SourceCard = ({ hit: { title, url, highlights } }: { hit: WebHit }) => (
  <ReferenceCard>
    <ReferenceRow target={referenceTarget(null, webOpener(url))} className="flex flex-col gap-1 py-2.5">
      <span className="text-highlight line-clamp-2 font-medium">{title}</span>
      {highlights[0] && <span className="text-muted line-clamp-2">{highlights[0]}</span>}
      <SiteLine url={url} />
    </ReferenceRow>
  </ReferenceCard>
);
