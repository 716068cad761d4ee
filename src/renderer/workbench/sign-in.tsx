import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';
import { useStore } from '../store/app-store';
import { fetchSession } from '../store/session/fetch-session';
import { currentRuntime, onRuntimeChange } from '../store/session/running-session';
import { Button, Problem } from './controls';

/** Goes on with the stored sign-in. With `sign-in=1` in its address, the page then signs in by itself, once. */
export function useSignIn() {
  /** A stored sign-in that still holds needs no browser. */
  const [step, setStep] = useState<'rest' | 'begun' | 'browser'>('rest');
  const signIn = async () => {
    setStep('begun');
    await logIn(() => setStep('browser'));
    setStep('rest');
  };
  const start = useEffectEvent(async () => {
    await useStore.getState().checkAuth();
    if (takeWishToSignIn() && useStore.getState().isAuthenticated === false) await signIn();
  });
  useEffect(() => void start(), []);
  return { step, signIn };
}

function takeWishToSignIn(): boolean {
  const address = new URL(location.href);
  const isWished = address.searchParams.get('sign-in') === '1';
  address.searchParams.delete('sign-in');
  history.replaceState(null, '', address);
  return isWished;
}

async function logIn(onBrowser: () => void) {
  const { login, addToast } = useStore.getState();
  const tell = (description: string) => addToast({ title: 'Login failed', description, type: 'error' });
  try {
    const result = await login(onBrowser);
    if (!result.success && !result.cancelled) tell(result.error);
  } catch (error) {
    console.error('[sign-in]', error);
    tell('Unexpected error during sign-in. Please try again.');
  }
}

export function SignIn({ step, signIn }: ReturnType<typeof useSignIn>) {
  const [isReachable, setIsReachable] = useState<boolean | null>(null);
  // A user who signs out leaves nothing behind.
  const isExpected = useStore((state) => state.navStateScope !== null);
  const isBackFromBrowser = useSyncExternalStore(onRuntimeChange, currentRuntime) !== null;
  const askGateway = async () => {
    // It refuses a call without a token, which is an answer too.
    setIsReachable((await fetchSession('')).state !== 'unreachable');
  };
  const onRest = useEffectEvent(askGateway);
  useEffect(() => {
    if (step === 'rest') void onRest();
  }, [step]);
  const tryAgain = async () => {
    await useStore.getState().checkAuth();
    await askGateway();
  };

  const isLoading = {
    // Whoever did not sign out is not to sign in again only because the gateway is away.
    rest: isExpected && isReachable === null,
    begun: true,
    browser: isBackFromBrowser,
  };
  if (isLoading[step]) return <p role="status">Loading …</p>;
  if (step === 'browser') {
    return (
      <>
        <p role="status">Go on in your browser.</p>
        <Button name="Cancel" onClick={() => desktopBridge.cancelPkceLogin()} />
      </>
    );
  }
  return (
    <>
      {isReachable && isExpected && <p>Your sign-in has ended. Sign in to go on where you were.</p>}
      {isReachable === false && (
        <>
          <Problem text="The gateway can't be reached." />
          <Button name="Try again" onClick={tryAgain} />
        </>
      )}
      <Button name="Sign in" onClick={signIn} />
    </>
  );
}
