import type { ServerEnvironment } from '@vorn/gateway-api/environments';
import type { AppSlice } from '../app-state';

export interface SessionSlice {
  logout(): void;
  /** Also signs out. */
  setEnvironment(environment: ServerEnvironment): void;
}

const later = () => {
  throw new Error('not there yet');
};

export const createSessionSlice: AppSlice<SessionSlice> = () => ({ logout: later, setEnvironment: later });
