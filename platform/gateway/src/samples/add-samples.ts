import type { Resources } from '../resources';
import { people } from '../resources/people';

/** Fills an empty state, through the same doors as the people and agents who would have made all this. */
export function addSamples(resources: Resources) {
  for (const person of people) {
    void resources;
    void person;
  }
}
