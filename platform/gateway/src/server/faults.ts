import { type Fields, isFlag, isNumber, isText, readPattern } from './fields';
import { closeCodes } from './socket';

/** What goes wrong on purpose. A fault meets the next `times` requests and sockets that match. */
export interface Fault {
  /** A regular expression over "METHOD /path?query"; a socket begins as a GET. */
  match: RegExp;
  times: number;
  /** The answer, or every further frame of an open socket, comes this much later. */
  delayMs: number;
  /** Refuses with this status, with an error envelope when there is a code. */
  status: number | null;
  code: string | null;
  retryAfter: number | null;
  /** So many frames of the socket get lost on their way. */
  dropFrames: number;
  /** Nothing comes any more, though the connection stays. */
  silent: boolean;
  /** Closes the socket with this code, or breaks it off with 1006; a request's connection always breaks off. */
  closeCode: number | null;
  /** So much of a request's body comes in before `closeCode` breaks it off. */
  afterBytes: number;
  /** Carries the request out as if nothing were wrong. Then the connection breaks off, before the answer. */
  loseAnswer: boolean;
}

export function readFault(body: Fields): Fault {
  return {
    match: readPattern(body.need('match', isText)),
    times: body.get('times', isNumber) ?? 1,
    delayMs: body.get('delayMs', isNumber) ?? 0,
    status: body.get('status', isErrorStatus) ?? (body.get('code', isText) ? 503 : null),
    code: body.get('code', isText),
    retryAfter: body.get('retryAfter', isNumber),
    dropFrames: body.get('dropFrames', isNumber) ?? 0,
    silent: body.get('silent', isFlag) ?? false,
    closeCode: body.get('closeCode', isCloseCode),
    afterBytes: body.get('afterBytes', isNumber) ?? 0,
    loseAnswer: body.get('loseAnswer', isFlag) ?? false,
  };
}

const isErrorStatus = (value: unknown): value is number => isNumber(value) && value >= 400 && value <= 599;
const isCloseCode = (value: unknown): value is number =>
  isNumber(value) && (value === 1000 || value === closeCodes.broken || (value >= 3000 && value <= 4999));

export class Faults {
  #waiting: Fault[] = [];

  add(fault: Fault) {
    if (fault.times > 0) this.#waiting.push(fault);
  }

  clear() {
    this.#waiting = [];
  }

  /** The fault that meets this request or socket, if any; it counts as one of its times. */
  take(target: string): Fault | null {
    const fault = this.#waiting.find(({ match }) => match.test(target));
    if (!fault) return null;
    fault.times--;
    if (fault.times <= 0) this.#waiting.splice(this.#waiting.indexOf(fault), 1);
    return fault;
  }
}
