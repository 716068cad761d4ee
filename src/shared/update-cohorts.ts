/** The channels from which the application takes its updates. */
export const COHORTS = ['prod', 'staging'] as const;

export type UpdateCohort = (typeof COHORTS)[number];

export const DEFAULT_COHORT: UpdateCohort = 'prod';
