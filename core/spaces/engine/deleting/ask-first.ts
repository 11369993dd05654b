import type { AskFields, FunctionContext } from '#packages/contracts'
import { count } from '#packages/contracts'
import { namedSpace } from '../asked/named-space.ts'
import { split } from '../records/claims.ts'

interface Claimed {
  things: string[]
  messages: string[]
  shared: string[]
}

/** Whether what only the space claims goes with it; undefined leaves all as it is. */
export async function askFirst(
  id: string,
  alsoContent: boolean,
  ctx: FunctionContext,
): Promise<{ content: boolean } | undefined> {
  const { name } = namedSpace(id)
  const claimed = claimedBy(id, ctx)
  const only = onlyIn(claimed)
  const question = alsoContent && only.length > 0 ? withContent(name, claimed) : alone(name)
  const { value } = await ctx.ask({
    ...question,
    why: 'Spaces always asks before it deletes a space for someone else.',
    saidNo: `You said no. “${name}” is still there.`,
  })

  if (value === 'space') return { content: false }
  if (value !== 'yes') return undefined
  // The yes was to these things, not to what was put in while the question waited.
  const added = onlyIn(claimedBy(id, ctx)).some((thing) => !only.includes(thing))
  return added ? askFirst(id, alsoContent, ctx) : { content: true }
}

function claimedBy(space: string, { things }: FunctionContext): Claimed {
  const { only, shared } = split(space)
  const isMessage = (id: string) => things.get(id)?.app === 'inbox'
  return {
    things: only.filter((id) => !isMessage(id)),
    messages: only.filter(isMessage),
    shared,
  }
}

function onlyIn({ things, messages }: Claimed): string[] {
  return [...things, ...messages]
}

function alone(name: string): AskFields {
  return {
    title: `Delete the space “${name}”?`,
    sub: 'What it holds stays in its apps.',
    answers: [
      { value: 'space', label: 'Delete space', kind: 'go' },
      { value: 'no', label: 'Don’t', kind: 'quiet' },
    ],
  }
}

function withContent(name: string, { things, messages, shared }: Claimed): AskFields {
  const own = count(things.length, 'thing')
  const inbox = count(messages.length, 'message')
  const parts = [
    things.length === 1 && `${own} is deleted from its app for good`,
    things.length > 1 && `${own} are deleted from their apps for good`,
    messages.length === 1 && `${inbox} leaves your Inbox and stays where it was sent`,
    messages.length > 1 && `${inbox} leave your Inbox and stay where they were sent`,
  ].filter(Boolean)
  const verb = shared.length === 1 ? 'is' : 'are'
  const sharedLine =
    shared.length > 0 ? ` ${count(shared.length, 'thing')} another space has too ${verb} kept.` : ''
  const all = count(things.length + messages.length, 'thing')
  return {
    title: `Delete “${name}” and what’s in it?`,
    sub: `${parts.join('; ')}.${sharedLine}`,
    answers: [
      { value: 'yes', label: `Delete space and ${all}`, kind: 'go' },
      { value: 'space', label: 'Only the space', kind: 'plain' },
      { value: 'no', label: 'Don’t', kind: 'quiet' },
    ],
  }
}
