import { defaultUrlTransform } from 'react-markdown';
import { BLOB_EMBED_PREFIX } from './syntax/blob-embeds';
import { CITE_CARD_PREFIX, CITE_PREFIX } from './syntax/citations';
import { FILE_REF_PREFIX } from './syntax/file-references';

const OWN_SCHEMES = [CITE_PREFIX, CITE_CARD_PREFIX, FILE_REF_PREFIX, BLOB_EMBED_PREFIX];

export const isOwnLink = (url: string) => OWN_SCHEMES.some((scheme) => url.startsWith(scheme));

/** Empties addresses that could run a script. */
export const urlTransform = (url: string) => (isOwnLink(url) ? url : defaultUrlTransform(url));
