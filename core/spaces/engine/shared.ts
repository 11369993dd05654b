/* What two or more parts of Spaces must agree on. */

/** The model that the automation agent thinks on. */
export const AGENT_ROLE = { app: 'spaces', role: 'agent' } as const

/** The kind of job that looks whether an automation should start; also the function of its runs. */
export const JOB = 'spaces.automation-tick'
