import { useStore as useOtherStore } from 'zustand';
import { useStore } from '../store/app-store';
import { SessionMarkdownSources } from '../store/markdown-sources';
import { type PolicyBricks, policyBricks } from '../store/session/policy-bricks';
import { SessionScope } from '../store/session/session-scope';
import { Button, Problem } from './controls';
import { SignIn, useSignIn } from './sign-in';
import { SignedIn } from './signed-in';

/** Scaffolding until the real screens stand: all that can be done with threads, in plain text and buttons. */
export function Workbench() {
  const signIn = useSignIn();
  const lock = useOtherStore(policyBricks, lockReason);
  const isAuthenticated = useStore((state) => state.isAuthenticated);
  const isLoaded = useStore((state) => state.initialDataLoaded);
  if (!lock && isAuthenticated && isLoaded) {
    return (
      <SessionScope>
        <SessionMarkdownSources>
          <SignedIn />
        </SessionMarkdownSources>
      </SessionScope>
    );
  }
  return (
    <main className="flex h-screen flex-col items-center justify-center gap-3">
      {lock ? (
        <>
          <Problem text={lock} />
          <Button name="Sign out" onClick={() => useStore.getState().logout()} />
        </>
      ) : isAuthenticated === false ? (
        <SignIn {...signIn} />
      ) : (
        <p role="status">Loading …</p>
      )}
    </main>
  );
}

function lockReason({ clientLockout, accountDisabled }: PolicyBricks) {
  if (accountDisabled) return 'Your account is disabled.';
  return clientLockout && 'The gateway no longer supports this version of Vorn.';
}
