import { Composer } from '../../composer/composer';

export const NoteFromVorn = () => (
  <section className="absolute inset-0 flex flex-col justify-end">
    <div className="max-w-home mx-auto flex min-h-0 w-[calc(100%-16px)] flex-col pb-1">
      <Composer variant="home" />
    </div>
  </section>
);
