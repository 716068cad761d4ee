/*
 * Decides between the workbench proper and the screens before it, by the stage of the sign-in. The
 * stored sign-in is resumed once on mounting, and the stage then drives what is shown. The
 * signed-in view is mounted inside the session's providers at 'ready' and unmounted at any other
 * stage.
 */
import { useEffect } from 'react';
import { useStore } from '../store/app-store';
import { SessionMarkdownSources } from '../store/markdown-sources';
import { SessionScope } from '../store/session/session-scope';
import { resumeSignIn } from '../store/sign-in/signing-in';
import { type Stage, useStage } from '../store/sign-in/stage';
import { Button, Problem } from './controls';
import { SignIn } from './sign-in';
import { SignedIn } from './signed-in';

/** Scaffolding until the real screens stand: all that can be done with threads, in plain text and buttons. */
export function Workbench() {
  const stage = useStage();
  // `void` keeps the effect from returning the call's result, which React would take for a cleanup
  // function.
  useEffect(() => void resumeSignIn(), []);
  if (stage === 'ready') {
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
      <Gate stage={stage} />
    </main>
  );
}

function Gate({ stage }: { stage: Stage }) {
  switch (stage) {
    case 'accountDisabled':
      return <Locked reason="Your account is disabled." />;
    case 'versionRetired':
      return <Locked reason="The gateway no longer supports this version of Vorn." />;
    case 'checking':
    case 'loading':
      return <p role="status">Loading …</p>;
    // Every stage not named above ends up here, so a new stage shows the sign-in screen unless it
    // gets a case.
    default:
      return <SignIn stage={stage} />;
  }
}

function Locked({ reason }: { reason: string }) {
  return (
    <>
      <Problem text={reason} />
      <Button name="Sign out" onClick={() => useStore.getState().logout()} />
    </>
  );
}
