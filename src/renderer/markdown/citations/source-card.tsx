import { referenceTarget, webOpener } from '../../references/open-reference';
import { ReferenceCard, ReferenceRow } from '../../references/reference-card';
import { SiteLine } from './site-line';
import type { WebHit } from './web-hit';

/** A cited page. */
export const SourceCard = ({ hit: { title, url, highlights } }: { hit: WebHit }) => (
  <ReferenceCard>
    <ReferenceRow target={referenceTarget(null, webOpener(url))} className="flex flex-col gap-1 py-2.5">
      <span className="text-highlight line-clamp-2 font-medium">{title}</span>
      {highlights[0] && <span className="text-muted line-clamp-2">{highlights[0]}</span>}
      <SiteLine url={url} />
    </ReferenceRow>
  </ReferenceCard>
);
