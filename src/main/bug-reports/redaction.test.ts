import { expect, test } from 'vitest';
import { createRedactor, redactValue } from './redaction';

const redact = createRedactor({ tokens: ['', 'to+ken/1'], homes: ['/', '/home/ann b', 'C:\\Users\\Änn'] });

test.each([
  ['Authorization: bearer   abc.d-e_f, BEARER x', 'Authorization: bearer   [REDACTED], BEARER [REDACTED]'],
  ['wss://g/ws?a=1&token=abc%2Fd&b=2 token=shown', 'wss://g/ws?a=1&token=[REDACTED]&b=2 token=shown'],
  [
    'https://g/back?state=s-1&code=a~b#access_token=c:8',
    'https://g/back?state=[REDACTED]&code=[REDACTED]#access_token=[REDACTED]:8',
  ],
  ['{"apiKey":"k 1","tokens":12,"key":"row"}', '{"apiKey":"[REDACTED]","tokens":12,"key":"row"}'],
  [JSON.stringify(JSON.stringify({ Authorization: 'Basic a=' })), String.raw`"{\"Authorization\":\"[REDACTED]\"}"`],
  ['protocols: bearer, to+ken/1; q=to%2Bken%2f1', 'protocols: bearer, [REDACTED]; q=[REDACTED]'],
  ['/home/ann b/x, /home/ann b. /home/ann bob', '~/x, ~. /home/ann bob'],
  ['file:///home/ann%20b/x ?path=%2Fhome%2Fann%20b ?url=%252Fhome%252Fann%2520b', 'file://~/x ?path=~ ?url=~'],
  ['C:\\Users\\Änn\\x c:/users/änn file:///C:/Users/%C3%84nn', '~\\x ~ file:///~'],
  [JSON.stringify({ log: JSON.stringify({ path: 'C:\\Users\\Änn\\x' }) }), String.raw`{"log":"{\"path\":\"~\\\\x\"}"}`],
])('hides tokens and the home folder: %s', (text, hidden) => {
  expect(redact(text)).toBe(hidden);
});

test('looks into every text of a record', () => {
  const record = { '/home/ann b': [{ url: '?token=abc' }, 5, null], seen: true };
  expect(redactValue(record, redact)).toEqual({ '~': [{ url: '?token=[REDACTED]' }, 5, null], seen: true });
});
