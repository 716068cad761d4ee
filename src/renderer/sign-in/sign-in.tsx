import { retrySignIn, signIn } from '../store/sign-in/signing-in';
import { useStage } from '../store/sign-in/stage';
import { Button, Problem } from '../workbench/controls';

export function SignIn() {
  return (
    <main className="bg-surface-page flex h-screen flex-col items-center justify-center gap-3">
      <Card />
    </main>
  );
}

function Card() {
  const stage = useStage();
  if (stage === 'checking' || stage === 'loading' || stage === 'ready') return <p role="status">Loading …</p>;
  if (stage === 'inBrowser') {
    return (
      <>
        <p role="status">Go on in your browser.</p>
        <Button name="Cancel" onClick={() => desktopBridge.cancelPkceLogin()} />
      </>
    );
  }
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
