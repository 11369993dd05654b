/** How a turn in Claude’s cloud ends well. Screens link these lines to the session’s page there. */
export const CLOUD_LINES = {
  started: 'It works in Claude’s cloud now.',
  told: 'Claude’s cloud has your words.',
} as const
