import { useStore } from 'zustand';
import { type PolicyBricks, policyBricks } from '../store/session/policy-bricks';

/** What locks the window. */
export const usePolicyBricks = <Selected>(selector: (bricks: PolicyBricks) => Selected): Selected =>
  useStore(policyBricks, selector);
