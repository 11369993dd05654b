import {
  type Caller,
  type Handback,
  handbackFrom,
  handbackText,
  isRecord,
  missing,
  type Task,
} from '#packages/contracts'
import type { ChatApp } from '../bound.ts'
import { seesPictures } from '../models/chat-model.ts'

/** What a task left for the chat; made from its end when it left nothing of its own. */
export function handbackOf(task: Task): Handback {
  const { handback, summary, made, cost } = task
  return { ...handbackFrom({ summary, made, cost }), ...(isRecord(handback) ? handback : {}) }
}

/** What finished work left for the chats: the latest, or the one that made the thing named. */
export function readHandback({ e, loop }: ChatApp, caller: Caller, thing = '') {
  const { chats } = loop
  const name = thing.trim().toLowerCase()
  const task = finished().find((one) => !name || isAbout(one, name))
  if (!task) {
    throw missing(
      name
        ? `Nothing handed back is called “${thing.trim()}”.`
        : 'Nothing was handed back in this chat yet.',
    )
  }

  const handback = handbackOf(task)
  const chat = caller.chat ? chats.get(caller.chat) : undefined
  const picture = chat && seesPictures(e, chat.model) ? handback.picture?.path : undefined
  const state = task.state === 'done' || task.state === 'failed' ? task.state : 'stopped'
  return {
    summary: handbackText(handback, { what: task.title, state, sees: picture !== undefined }),
    data: { task: task.id },
    seen: picture ? [picture] : undefined,
  }

  /** Those of the caller’s chat first. */
  function finished(): Task[] {
    const all = [...(caller.chat ? [caller.chat] : []), ...chats.all().map(({ id }) => id)]
    const ids = [...new Set(all)].flatMap((id) =>
      chats
        .exchangeRuns(id)
        .toReversed()
        .flatMap(({ tasks = [] }) => tasks),
    )
    const tasks = [...new Set(ids)].flatMap((id) => e.tasks.get(id) ?? [])
    return tasks.filter(({ state }) => state !== 'working' && state !== 'waiting')
  }
}

function isAbout(task: Task, name: string) {
  if (task.id.toLowerCase() === name) return true
  return handbackOf(task).things.some(
    ({ id, title }) => id.toLowerCase() === name || title.toLowerCase().includes(name),
  )
}
