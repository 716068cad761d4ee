/*
 * Recognises web calls by name and reads their addresses, query and results. Metadata is returned
 * only if its type matches, so callers get null for a call without such a result.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { firstText } from './first-text';

export const isWebFetchCall = ({ name }: Pick<ToolCallInfo, 'name'>) => name === 'web_fetch';
export const isWebSearchCall = ({ name }: Pick<ToolCallInfo, 'name'>) => name === 'web_search';

export const webFetchMetadata = ({ resultMetadata }: Pick<ToolCallInfo, 'resultMetadata'>) =>
  resultMetadata?.type === 'web_fetch' ? resultMetadata : null;

export const webSearchMetadata = ({ resultMetadata }: Pick<ToolCallInfo, 'resultMetadata'>) =>
  resultMetadata?.type === 'web_search' ? resultMetadata : null;

/** The pages that a call asks for. */
export function webFetchUrls({ args: { url, urls } }: Pick<ToolCallInfo, 'args'>): string[] {
  // Either argument may be one value or a list: url "a" with urls ["b", ""] gives ["a", "b"].
  // Duplicates stay.
  return [url, urls].flat().filter((one): one is string => typeof one === 'string' && one !== '');
}

export const webSearchQuery = (call: Pick<ToolCallInfo, 'args' | 'resultMetadata'>): string =>
  firstText(webSearchMetadata(call)?.query, call.args.query) ?? '';
