/*
 * Checks the addresses that the environments give and which of them a build can reach.
 * `setLocalGatewayPort` changes configuration that the whole module shares, so the port is set
 * back to 8080 after each test.
 */
import { afterEach, expect, test } from 'vitest';
import {
  getDefaultEnvironment,
  getReachableEnvironments,
  httpURL,
  notificationWSURL,
  setLocalGatewayPort,
  threadFeedWSURL,
} from './environments';

afterEach(() => setLocalGatewayPort(8080));

test('the local gateway is on the loopback interface, on the port it was given', () => {
  expect(httpURL('local')).toBe('http://127.0.0.1:8080');
  expect(threadFeedWSURL('local', 'id')).toBe('ws://127.0.0.1:8080/ws/tasks/id');
  setLocalGatewayPort(9123);
  expect(httpURL('local')).toBe('http://127.0.0.1:9123');
  expect(notificationWSURL('local')).toBe('ws://127.0.0.1:9123/ws/notifications');
});

test('the cloud gateways are reached over TLS alone', () => {
  for (const environment of ['dev', 'production'] as const) {
    // Nothing may follow the host, not even a slash, because paths that begin with "/" are
    // appended to it.
    expect(httpURL(environment)).toMatch(/^https:\/\/[^/]+$/);
    expect(notificationWSURL(environment)).toBe(`wss://${new URL(httpURL(environment)).host}/ws/notifications`);
  }
});

test('a build for users reaches production alone, a development build starts locally', () => {
  expect(getReachableEnvironments(true)).toEqual(['production']);
  expect(getDefaultEnvironment(true)).toBe('production');
  // The default has to be among the environments that the user can choose.
  expect(getReachableEnvironments(false)).toContain(getDefaultEnvironment(false));
  expect(getDefaultEnvironment(false)).toBe('local');
});
