/*
 * Draws the sign-in screen for a given stage: while the browser has the sign-in it offers just a
 * way to cancel, otherwise a sign-in button under whatever message the stage calls for.
 */
import { retrySignIn, signIn } from '../store/sign-in/signing-in';
import type { Stage } from '../store/sign-in/stage';
import { Button, Problem } from './controls';

export function SignIn({ stage }: { stage: Stage }) {
  if (stage === 'inBrowser') {
    return (
      <>
        <p role="status">Go on in your browser.</p>
        <Button name="Cancel" onClick={() => desktopBridge.cancelPkceLogin()} />
      </>
    );
  }
  // Signing in stays on offer when the gateway can't be reached, below the button that tries
  // again.
  return (
    <>
      {stage === 'expired' && <p>Your sign-in has ended. Sign in to go on where you were.</p>}
      {stage === 'unreachable' && (
        <>
          <Problem text="The gateway can't be reached." />
          <Button name="Try again" onClick={retrySignIn} />
        </>
      )}
      <Button name="Sign in" onClick={signIn} />
    </>
  );
}
