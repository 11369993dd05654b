/** The demo person, invented: who a masked recording shows, and whose accounts a replay may name. */
export const DEMO = {
  name: 'Mira Solenbach',
  /** At GitHub, in small letters. */
  login: 'mira-solenbach-demo',
  address: 'mira.solenbach@example.com',
  company: 'Lumenfold',
  /** The company’s organisation at GitHub, in small letters. */
  organisation: 'lumenfold-demo',
  /** From which its models come at Runware. */
  modelSource: 'lumenfold',
} as const
