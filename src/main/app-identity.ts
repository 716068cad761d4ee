import { identityOf } from './identity.mjs';

export const APP_IDENTITY = identityOf(__VORN_RELEASE_BUILD__);

export const PROTOCOL_SCHEME = APP_IDENTITY.protocolScheme;
