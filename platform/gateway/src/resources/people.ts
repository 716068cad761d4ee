export interface Person {
  id: string;
  name: string;
  email: string;
  /** Whether the person is a maker of the service, who can switch features and choose any model on any plan. */
  is_internal: boolean;
}

/** The people who can sign in here. There are two, since some features involve several people. */
export const people: readonly Person[] = [
  { id: '6a0f3c52-6f0e-4a55-9b53-0d1f5c2e7a01', name: 'Robin Maas', email: 'robin@example.com', is_internal: true },
  { id: 'c4b7f1de-25a1-4c0b-8a70-92c3d8e6b502', name: 'Noor Haddad', email: 'noor@example.com', is_internal: false },
];

export const nameOf = (userId: string) => people.find(({ id }) => id === userId)?.name ?? 'Someone';
