import { present } from '#packages/contracts'
import type { FollowUpState } from '../../agent/follow-ups/state.ts'
import { inbox } from '../bound.ts'
import { serviceName, thingId } from '../shared.ts'
import type { InboxItem } from '../types.ts'

/** What Code puts before the id of a project to name its thing. */
const PROJECT = 'code:project-'

/** What the agent is told of the message and of where its next step could start. */
export function followUpState(item: InboxItem, said?: string): FollowUpState {
  const { id, from, service, place, subject, text, follow } = item
  const project = follow?.fn === 'code.change' ? follow.project : undefined
  return present({
    item: thingId(id),
    from: from.name,
    service: serviceName(service),
    place,
    subject,
    text,
    said,
    proposed: follow && present({ label: follow.label, project }),
    projects: codeProjects(),
  })
}

function codeProjects() {
  return inbox()
    .e.things.byApp('code', -1)
    .filter(({ kind }) => kind === 'project')
    .map(({ id, title }) => ({ name: title, id: id.replace(PROJECT, '') }))
}
