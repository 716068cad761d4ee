export const PageToCome = () => (
  <p className="text-medium text-muted py-12 text-center">This page comes with one of the next versions.</p>
);
