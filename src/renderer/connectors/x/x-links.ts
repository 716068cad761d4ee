import type { XAuthor } from './user-records';

const X_SITE = 'https://x.com';

/** Names and ids come from outside: none may lead to another page. */
const link = (parts: TemplateStringsArray, ...values: string[]) =>
  X_SITE + String.raw({ raw: parts }, ...values.map((value) => encodeURIComponent(value.toWellFormed())));

export const tweetUrl = (author: Pick<XAuthor, 'username'> | undefined, id: string) =>
  author ? link`/${author.username}/status/${id}` : link`/i/status/${id}`;
export const profileUrl = (username: string) => link`/${username}`;
export const hashtagUrl = (tag: string) => link`/hashtag/${tag}`;
export const cashtagUrl = (symbol: string) => link`/search?q=%24${symbol}`;
export const followUrl = (username: string) => link`/intent/follow?screen_name=${username}`;
export const intentLike = (tweetId: string) => link`/intent/like?tweet_id=${tweetId}`;
export const intentRetweet = (tweetId: string) => link`/intent/retweet?tweet_id=${tweetId}`;
