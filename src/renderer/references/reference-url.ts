// A reference is something outside that a thread points to. By kind, its key is "owner/repository#number", an issue's
// identifier or a web address.

const PR_KEY_RE = /^([^/\s]+)\/([^#\s]+)#(\d+)$/;

/** Whether a text is the address of a web page. Nothing else is opened, since other addresses could start a program. */
export const isOpenable = (text: string) => URL.canParse(text) && /^https?:$/.test(new URL(text).protocol);

/** The page of a reference on the web. */
export function referenceUrl(kind: string, key: string, data?: Readonly<Record<string, unknown>> | null) {
  const own = [data?.url, data?.html_url].find((url): url is string => typeof url === 'string' && isOpenable(url));
  if (own) return own;
  if (kind === 'github_pr') {
    const [, owner, repository, number] = PR_KEY_RE.exec(key) ?? [];
    return number ? `${__GITHUB_SITE__}/${owner}/${repository}/pull/${number}` : null;
  }
  return (kind === 'url' || kind === 'web') && isOpenable(key) ? key : null;
}
