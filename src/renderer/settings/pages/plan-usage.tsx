/*
 * Uses the shared PageToCome component as the content of plan usage.
 */
import { PageToCome } from '../../screens/page-to-come';

export const PlanUsageContent = PageToCome;
