import { present } from '#packages/contracts'
import type { HelperSettings } from '#packages/helpers'
import { picksFor, remember } from '../picks/picks.ts'
import { projectOf } from '../projects/projects.ts'
import type { CodeSession, TurnGiven } from '../types.ts'

/**
 * The session with what came along with the person’s words: picks, which its project remembers too,
 * and the device that they were said on. A phone picks nothing, since what it says runs in Plan.
 */
export function withGiven(session: CodeSession, { picks, web }: TurnGiven): CodeSession {
  const from = web === undefined ? session.web : (web ?? undefined)
  const next = present({ ...session, web: from && { id: from.id, name: from.name } })
  if (!picks || web) return next

  const project = projectOf(session.project)
  remember(project, session.helper, picks)
  const usual = picksFor(project, session.helper)
  return present({
    ...next,
    model: picks.model ?? session.model,
    effort: picks.effort === undefined ? session.effort : picks.effort ? usual.effort : undefined,
    mode: picks.mode ? usual.mode : session.mode,
    dirs: picks.dirs ? usual.dirs : session.dirs,
  })
}

/** What the helper is started with. Words from a phone change nothing on this computer. */
export function settingsOf({ model, effort, mode, dirs, web }: CodeSession): HelperSettings {
  // An empty effort takes back one that was picked before.
  return { model, effort: effort ?? '', mode: web ? 'plan' : mode, dirs }
}
