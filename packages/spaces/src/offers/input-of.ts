import type { SpaceOffer } from '../types.ts'

/** What the offer’s read function is given for an address. */
export function inputOf({ input }: SpaceOffer, address: string): Record<string, unknown> {
  if (!input) return { address }
  const filled = Object.entries(input).map(([name, value]) => [
    name,
    typeof value === 'string' ? value.replaceAll('$address', () => address) : value,
  ])
  return Object.fromEntries(filled)
}
