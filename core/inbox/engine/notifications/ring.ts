import { desktopRing } from '#packages/engine'
import { inbox } from '../bound.ts'
import type { InboxNotification } from '../types.ts'

/** Where they are listed. */
export const NOTIFICATIONS = '#/inbox/notifications'

/** Rings the desktop and the person’s phones. A ring that fails is one of its words. */
export async function ring(notification: InboxNotification) {
  const [desktop, phone] = await Promise.all([ringDesktop(notification), ringPhone(notification)])
  return { desktop, phone }
}

async function ringDesktop({ line, do: todo, why, automation }: InboxNotification) {
  const show = desktopRing()
  if (!show) return 'no app'
  const body = todo ?? why ?? `From ${automation.name}`
  try {
    const answer = await show({ title: line, body, open: NOTIFICATIONS })
    return answer.shown ? 'rang' : answer.why
  } catch {
    return 'not shown'
  }
}

async function ringPhone({ line, do: todo }: InboxNotification) {
  const { doorbell } = inbox().e.hooks
  if (!doorbell) return 'not yet'
  try {
    return await doorbell(todo ? `${line} · ${todo}` : line)
  } catch {
    return 'not sent'
  }
}
