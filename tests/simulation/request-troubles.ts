import type { Dice } from './dice';

/** A single request on its way. */
export interface Trip {
  dice: Dice;
  /** Takes the request or its answer across the network. Fails if the connection breaks off meanwhile. */
  cross(): Promise<void>;
  wait(ms: number): Promise<void>;
  /** Lets the gateway carry out the request. */
  send(): Promise<Response>;
}

export async function travel({ cross, send }: Trip): Promise<Response> {
  await cross();
  const answer = await send();
  await cross();
  return answer;
}

/** The error of a browser that got no answer. */
export const failedToFetch = () => new TypeError('Failed to fetch');

/** How long a browser takes to notice that the other end is gone. */
const DEAD_CONNECTION_MS = 120_000;

const refuse = (status: number, body: object | null) => async (trip: Trip) => {
  await trip.cross();
  return new Response(body && JSON.stringify(body), { status });
};

interface RequestTrouble {
  weight: number;
  name: string;
  meet(trip: Trip): Promise<Response>;
}

export const requestTroubles: readonly RequestTrouble[] = [
  {
    weight: 3,
    name: 'gets lost',
    async meet({ cross }) {
      await cross();
      throw failedToFetch();
    },
  },
  {
    weight: 4,
    name: 'is carried out, and its answer gets lost',
    async meet(trip) {
      await travel(trip);
      throw failedToFetch();
    },
  },
  {
    // A browser repeats a request by itself if a connection breaks off that it had used before.
    weight: 2,
    name: 'arrives twice',
    async meet(trip) {
      await travel(trip);
      return travel(trip);
    },
  },
  {
    weight: 4,
    name: 'is held up on its way',
    async meet(trip) {
      await trip.wait(trip.dice.between(1000, 20_000));
      return travel(trip);
    },
  },
  {
    weight: 4,
    name: 'is answered late',
    async meet(trip) {
      const answer = await travel(trip);
      await trip.wait(trip.dice.between(1000, 20_000));
      return answer;
    },
  },
  {
    weight: 1,
    name: 'is never answered',
    async meet(trip) {
      if (trip.dice.hits(0.5)) await travel(trip);
      await trip.wait(DEAD_CONNECTION_MS);
      throw failedToFetch();
    },
  },
  {
    weight: 3,
    name: 'is refused by a busy gateway',
    meet: refuse(503, { detail: { code: 'OVERLOADED', message: 'Too much to do.', retryable: true } }),
  },
  { weight: 2, name: 'is refused on its way', meet: refuse(502, null) },
  {
    weight: 1,
    name: 'is refused for good',
    meet: refuse(500, { detail: { code: 'INTERNAL_ERROR', message: 'Something went wrong.', retryable: false } }),
  },
];
