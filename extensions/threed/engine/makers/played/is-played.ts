/** Nothing leaves for a model service: pictures and models are made on this computer. */
export function isPlayed(): boolean {
  return process.env.AI_MOCK === '1'
}
