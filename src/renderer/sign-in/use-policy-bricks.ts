import { useStore } from 'zustand';
import { type PolicyBricks, policyBricks } from '../store/session/policy-bricks';

/** Reads what locks the window: a disabled account, or a version that the gateway refuses. */
export const usePolicyBricks = <Selected>(selector: (bricks: PolicyBricks) => Selected): Selected =>
  useStore(policyBricks, selector);
