import type { XAuthor } from './x-answers';

const X_SITE = 'https://x.com';

/** Encodes a name or an id. These come from outside, and none may lead to another page. */
const part = (value: string) => encodeURIComponent(value.toWellFormed());

export const tweetUrl = (author: Pick<XAuthor, 'username'> | undefined, id: string) =>
  `${X_SITE}/${author ? part(author.username) : 'i'}/status/${part(id)}`;
export const profileUrl = (username: string) => `${X_SITE}/${part(username)}`;
export const hashtagUrl = (tag: string) => `${X_SITE}/hashtag/${part(tag)}`;
export const cashtagUrl = (symbol: string) => `${X_SITE}/search?q=%24${part(symbol)}`;
export const followUrl = (username: string) => `${X_SITE}/intent/follow?screen_name=${part(username)}`;
export const intentLike = (tweetId: string) => `${X_SITE}/intent/like?tweet_id=${part(tweetId)}`;
export const intentRetweet = (tweetId: string) => `${X_SITE}/intent/retweet?tweet_id=${part(tweetId)}`;
