/** Nothing leaves for a model service: results are made on this computer, and none needs a key. */
export function mockMode(): boolean {
  return process.env.AI_MOCK === '1'
}
