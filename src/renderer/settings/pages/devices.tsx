import { PageToCome } from '../../screens/page-to-come';

export const DevicesContent = PageToCome;
