import type { FunctionContext } from '#packages/contracts'
import { askToSpend, type Spend } from '#packages/models'
import { threed } from '../../models/threed.ts'

interface Spending {
  /** What the money is for: "a 3D model". */
  what: string
  /** The model’s. */
  name: string
  /** Who is paid, by name. */
  maker: string
  /** The US dollars, worked out anew at each call. */
  price(): number | Promise<number>
}

/** Lets a make spend, or gives undefined when the person said not now. */
export function agreeToSpend(
  ctx: FunctionContext,
  { what, name, maker, price }: Spending,
): Promise<Spend | undefined> {
  const place = `“${name}” in 3D`
  return askToSpend(ctx, threed().e.models, {
    app: '3D',
    what,
    sub: `${maker}, for ${place}.`,
    facts: [{ label: 'Saved to', value: place }],
    provider: 'runware',
    price,
  })
}
