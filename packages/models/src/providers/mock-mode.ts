/**
 * Nothing leaves for a model service: what would be paid is made on this computer, and none of it
 * needs a key.
 */
export function mockMode(): boolean {
  return process.env.AI_MOCK === '1'
}

/** The time that a service would take, divided by `AI_MOCK_SPEED`. */
export function mockMs(ms: number): number {
  return ms / (Number(process.env.AI_MOCK_SPEED) || 1)
}
