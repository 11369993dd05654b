import { studio } from '../../state/studio.ts'
import type { MakingFigures } from '../../types/view.ts'

/** The Library is looked at often, and what nobody opened for so long isn’t news. */
const NEWEST = 100

/** What the Library’s screen tells of making. */
export function figures(): MakingFigures {
  const { e, projects, requests } = studio()
  const { total, limit, line } = e.models.ledger.month()
  const ended = requests.find("status in ('done', 'error')", [], 'rowid desc', NEWEST)
  const unseen = ended.filter(({ project, finished = 0 }) => {
    const lastOpened = projects.get(project)?.seen
    return lastOpened !== undefined && finished > lastOpened
  })
  return {
    spending: { spent: Math.round(total * 100) / 100, cap: limit, line },
    making: requests.count("status in ('asking', 'queued', 'running')"),
    unseen: new Set(unseen.map(({ project }) => project)).size,
  }
}
