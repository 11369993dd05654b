const COST = /"(?:total_cost_usd|cost)"\s*:\s*(-?[\d.]+(?:e[+-]?\d+)?)/gi

/** The dollars that a service’s answer tells; undefined when it tells none. */
export function costOf(who: string, answer: string): number | undefined {
  if (who === 'runware') return taskCosts(answer)
  if (!/"(?:usage|total_cost_usd)"/.test(answer)) return undefined
  const cost = Number([...answer.matchAll(COST)].at(-1)?.[1])
  return Number.isFinite(cost) ? cost : undefined
}

/** Runware tells what each task of the request cost. */
function taskCosts(answer: string): number | undefined {
  let data: unknown
  try {
    data = JSON.parse(answer)?.data
  } catch {
    return undefined
  }
  if (!Array.isArray(data)) return undefined
  const costs = data.map((task) => task?.cost).filter((cost) => typeof cost === 'number')
  return costs.length ? costs.reduce((sum, cost) => sum + cost, 0) : undefined
}
