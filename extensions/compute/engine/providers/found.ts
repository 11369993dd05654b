import { setTimeout as wait } from 'node:timers/promises'
import type { ComputeDriver, ComputeOffer, DriverFound } from '#packages/compute-providers'
import { problemOf } from '#packages/contracts'
import { changed, compute } from '../state/compute.ts'

/** How long a provider counts as missing before it is asked again: the person may just get it. */
const MISSING_MS = 10_000
/** How long a list of machines waits for the names of their sizes. */
const SOON_MS = 2000

/** Whether a provider is on this computer. One that was there is asked again only after a change. */
export function foundOf(driver: ComputeDriver): Promise<DriverFound> {
  const { e, found } = compute()
  const last = found.get(driver.id)
  if (last) return last

  const answer = driver.found().catch((error: unknown): DriverFound => {
    const { line, detail } = problemOf(error)
    e.log(`compute: ${driver.name} couldn’t be looked for: ${line}`, detail)
    return { found: false, can: 'never', why: line }
  })
  found.set(driver.id, answer)
  void answer.then((provider) => {
    if (!provider.found) lookAgain(driver, () => found.get(driver.id) === answer)
  })
  return answer
}

/** The machines that a provider can make here; none when it doesn’t say. */
export function offersOf(driver: ComputeDriver): Promise<ComputeOffer[]> {
  const { e, offers } = compute()
  const last = offers.get(driver.id)
  if (last) return last

  const answer = driver.offers().catch((error: unknown): ComputeOffer[] => {
    const { line, detail } = problemOf(error)
    e.log(`compute: ${driver.name} didn’t say what it offers: ${line}`, detail)
    return []
  })
  offers.set(driver.id, answer)
  void answer.then((list) => {
    if (list.length === 0) lookAgain(driver, () => offers.get(driver.id) === answer)
  })
  return answer
}

/** The same for the list of machines, which no provider that hangs holds up: it is told again later. */
export async function offersSoon(driver: ComputeDriver): Promise<ComputeOffer[]> {
  const answer = offersOf(driver)
  const offers = await Promise.race([answer, wait(SOON_MS, undefined, { ref: false })])
  if (offers) return offers
  void answer.then((list) => {
    if (list.length > 0) changed('machine')
  })
  return []
}

/** What it last said holds no more. */
export function forgetProvider({ id }: ComputeDriver): void {
  const { found, offers } = compute()
  found.delete(id)
  offers.delete(id)
}

function lookAgain(driver: ComputeDriver, isLast: () => boolean) {
  compute().e.after(MISSING_MS, 'compute: looking for a provider again', () => {
    if (isLast()) forgetProvider(driver)
  })
}
