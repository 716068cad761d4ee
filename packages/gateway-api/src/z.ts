import { z } from 'zod';

// The page's content security policy forbids code made from text, which the library would otherwise try.
// This must run before the first schema is built, so every schema file imports z from here.
z.config({ jitless: true });

export { z };
