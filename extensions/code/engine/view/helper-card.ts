import { present } from '#packages/contracts'
import { shownPath } from '#packages/os'
import { helperName } from '../assistants/models.ts'
import { code } from '../bound.ts'
import { isActive } from '../sessions/rows.ts'
import { projectName } from '../sessions/task.ts'
import { askEntries } from '../sessions/thread.ts'
import { sessionLink } from '../things.ts'
import type { CodeSession, HelperCard } from '../types.ts'

/** A session as Chat and other apps show it as work. */
export function helperCard(session: CodeSession): HelperCard {
  const { helper, title, project, worktree, startedAt, endedAt, said, error } = session
  const { e, projects } = code()
  const state = cardState(session)
  const isWorking = state === 'working'
  const folder = worktree?.folder ?? projects.get(project)?.folder
  const until = (isWorking ? undefined : endedAt) ?? e.store.now()
  const account = e.models.who.helpers().find(({ id }) => id === helper)?.account
  return present<HelperCard>({
    kind: 'helper',
    helper,
    name: helperName(helper),
    title,
    where: folder ? shownPath(folder) : project,
    project: projectName(project),
    state,
    waiting: isWorking && isAsking(session.id) ? true : undefined,
    started: startedAt,
    ended: isWorking ? undefined : endedAt,
    secs: Math.max(1, Math.round((until - startedAt) / 1000)),
    plan: account ? `on your ${account} plan` : 'on your plan',
    open: sessionLink(session),
    said: isWorking ? undefined : said,
    result: state === 'failed' ? (error?.line ?? 'It couldn’t finish.') : undefined,
  })
}

function cardState(session: CodeSession): HelperCard['state'] {
  if (isActive(session)) return 'working'
  return session.state === 'failed' || session.state === 'stopped' ? session.state : 'done'
}

function isAsking(session: string): boolean {
  const { asks } = code().e
  return askEntries(session).some(({ call }) => asks.get(call.id)?.state === 'waiting')
}
