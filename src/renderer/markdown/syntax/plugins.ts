import remarkBreaks from 'remark-breaks';
import remarkCjkFriendly from 'remark-cjk-friendly';
import remarkGfm, { type Options as GfmOptions } from 'remark-gfm';
import remarkMath, { type Options as MathOptions } from 'remark-math';
import type { PluggableList } from 'unified';
import { remarkBlobEmbeds } from './blob-embeds';
import { remarkCitations, remarkReferenceCards } from './citations';
import { remarkFileReferences } from './file-references';
import { remarkDisplayMath } from './formulas';

const REMARK_GFM_OPTIONS: GfmOptions = { singleTilde: false };
/** A single "$" is more often a price than a formula. */
const REMARK_MATH_OPTIONS: MathOptions = { singleDollarTextMath: false };

export const REMARK_PLUGINS_SOFT: PluggableList = [
  [remarkGfm, REMARK_GFM_OPTIONS],
  remarkCjkFriendly,
  [remarkMath, REMARK_MATH_OPTIONS],
  remarkDisplayMath,
  remarkFileReferences,
  remarkBlobEmbeds,
  remarkCitations,
  remarkReferenceCards,
];

/** The same plug-ins, and one that shows each line break of the text. */
export const REMARK_PLUGINS: PluggableList = REMARK_PLUGINS_SOFT.toSpliced(1, 0, remarkBreaks);
