import { GatewayError } from './gateway-error';

export function numberFrom(query: URLSearchParams, name: string, otherwise: number): number {
  const text = query.get(name);
  if (text === null) return otherwise;
  if (!/^-?\d+$/.test(text)) throw new GatewayError(400, 'INVALID_REQUEST', `"${name}" must be a whole number.`);
  return Number(text);
}

/** Returns the part of a list that the query parameters `limit` and `offset` select; all of it without them. */
export function pageOf<Row>(rows: readonly Row[], query: URLSearchParams): Row[] {
  const offset = numberFrom(query, 'offset', 0);
  return rows.slice(offset, offset + numberFrom(query, 'limit', rows.length));
}
