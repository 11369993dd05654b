import type { ComputeDriver, ComputeOffer, DriverFound } from '#packages/compute-providers'
import { problemOf } from '#packages/contracts'
import { compute } from '../state/compute.ts'

/** How long a provider counts as missing before it is asked again: the person may just get it. */
const MISSING_MS = 10_000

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
    if (provider.found) return
    e.after(MISSING_MS, 'compute: looking for a provider again', () => {
      if (found.get(driver.id) === answer) forgetProvider(driver)
    })
  })
  return answer
}

/** The machines that a provider can make here; none when it doesn’t say. */
export function offersOf(driver: ComputeDriver): Promise<ComputeOffer[]> {
  const { e, offers } = compute()
  const last = offers.get(driver.id)
  if (last) return last

  const answer = driver.offers().catch((error: unknown) => {
    offers.delete(driver.id)
    const { line, detail } = problemOf(error)
    e.log(`compute: ${driver.name} didn’t say what it offers: ${line}`, detail)
    return []
  })
  offers.set(driver.id, answer)
  return answer
}

/** What it last said holds no more. */
export function forgetProvider({ id }: ComputeDriver): void {
  const { found, offers } = compute()
  found.delete(id)
  offers.delete(id)
}
