import type { ModelEntry } from '../../types/model.ts'

/** Prices by price key. */
export type Prices = Record<string, number>

/** The prices were read and can’t be used; the message tells why. */
export class PriceProblem extends Error {}

/** A price as a service lists it, often in a text. Less than nothing stands for “it depends”. */
export function listedUsd(value: unknown): number | undefined {
  const isListed = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '')
  const usd = isListed ? Number(value) : Number.NaN
  return Number.isFinite(usd) && usd >= 0 ? usd : undefined
}

/** Whether the model’s rule was written without this price: it may change what a run costs. */
export function isNews({ knownSkus }: ModelEntry, name: string): boolean {
  return knownSkus !== undefined && !knownSkus.includes(name)
}
