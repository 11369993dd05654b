import type { PriceChoice, PriceView } from '../../types/prices.ts'

/** The price can’t be worked out; the message tells the person why. */
export class Missing extends Error {}

export function need(view: PriceView, key: string): number {
  const price = view.get(key)
  if (price !== null) return price
  const name = key.slice(key.indexOf('.') + 1)
  throw new Missing(`OpenRouter doesn't list the price "${name}" any more`)
}

/** A video’s price in dollars. */
export function skuUsd(view: PriceView, sku: string): number {
  const price = need(view, `sku.${sku}`)
  return inHundredths(sku) ? price / 100 : price
}

/** Whether OpenRouter lists it in cents. */
export function inHundredths(sku: string): boolean {
  return sku.startsWith('cents_') || sku.includes('_cents_')
}

/** The first row that fits the settings. */
export function fittingRow(
  rows: readonly PriceChoice[],
  { resolution, audio, refs = false }: { resolution?: string; audio: boolean; refs?: boolean },
): PriceChoice | undefined {
  return rows.find(
    (row) =>
      fitsResolution(row.res, resolution) &&
      (row.audio ?? audio) === audio &&
      (row.refs ?? refs) === refs,
  )
}

export function fitsResolution(res: string[] | undefined, resolution: string | undefined): boolean {
  return !res || (resolution !== undefined && res.includes(resolution))
}

/** The share of the listed price that is taken off. */
export function discountOf(view: PriceView): number {
  return view.get('ep.discount') ?? 0
}
