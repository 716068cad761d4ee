import { PageToCome } from '../../screens/page-to-come';

export const ChangelogContent = PageToCome;
