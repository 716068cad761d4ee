import { type Fields, isFlag, isNumber, isText, readPattern } from './fields';
import { closeCodes } from './socket';

/** A fault that is injected into the next `times` requests and sockets that match. */
export interface Fault {
  /** Matches "METHOD /path?query". A socket begins as a GET. */
  match: RegExp;
  times: number;
  /** Delays what the request asks for, and so its answer, or else all further frames of an open socket. */
  delayMs: number;
  /** Carries out the request at once, and delays only the answer. */
  answerDelayMs: number;
  /** Answers with this status. With a `code`, there is also an error envelope. */
  status: number | null;
  code: string | null;
  retryAfter: number | null;
  /** Drops this many frames of the socket. */
  dropFrames: number;
  /** Sends nothing more, but keeps the connection open. */
  silent: boolean;
  /**
   * Closes the socket with this code; 1006 breaks it off without a closing frame. The connection of a request is always
   * broken off.
   */
  closeCode: number | null;
  /** How much of a request's body is received before `closeCode` breaks the connection off. */
  afterBytes: number;
  /** Carries out the request, but breaks the connection off before the answer. */
  loseAnswer: boolean;
}

export function readFault(body: Fields): Fault {
  return {
    match: readPattern(body.need('match', isText)),
    times: body.get('times', isNumber) ?? 1,
    delayMs: body.get('delayMs', isNumber) ?? 0,
    answerDelayMs: body.get('answerDelayMs', isNumber) ?? 0,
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

  /** Returns the fault for this request or socket, if any, and counts it as used once. */
  take(target: string): Fault | null {
    const fault = this.#waiting.find(({ match }) => match.test(target));
    if (!fault) return null;
    fault.times--;
    if (fault.times <= 0) this.#waiting.splice(this.#waiting.indexOf(fault), 1);
    return fault;
  }
}
