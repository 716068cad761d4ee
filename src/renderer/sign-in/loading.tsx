/** Until the window knows who is signed in, and has their threads. */
export function Loading() {
  return (
    <main className="flex h-screen flex-col items-center justify-center">
      <p role="status">Loading …</p>
    </main>
  );
}
