import { HttpError } from '@vorn/gateway-api/http-error';

/** Logs a failure that the user need not see. `label` names what failed. */
export function logHttpError(label: string, error: unknown) {
  if (error instanceof HttpError) {
    const trace = error.traceId ? ` trace=${error.traceId}` : '';
    console.error(`[${label}] HTTP ${error.status}${trace}: ${error.message}`);
  } else if (error instanceof Error) console.error(`[${label}] ${error.name}: ${error.message}`);
  else console.error(`[${label}] unknown error:`, error);
}
