import { dateWords } from '#packages/contracts'
import { dayWords } from '../day-words.ts'
import type { MessageShown } from '../views.ts'

/** A message with what stands around it. */
export interface MessageLine {
  message: MessageShown
  /** It is the first of this day. */
  day?: string
  /** Another wrote before it, or nobody for a while: it says who wrote. */
  isFirst: boolean
  /** It ends what somebody wrote at once: it says when, and who has it. */
  isLast: boolean
}

const PAUSE_MS = 5 * 60_000

export function messageLines(messages: readonly MessageShown[], now = Date.now()): MessageLine[] {
  return messages.map((message, at) => {
    const [before, after] = [messages[at - 1], messages[at + 1]]
    const day = dayOf(message.at, now)
    return {
      message,
      ...(!(before && dayOf(before.at, now) === day) && { day }),
      isFirst: !isOneBreath(before, message),
      isLast: !isOneBreath(message, after) || message.marks?.look !== after?.marks?.look,
    }
  })
}

function isOneBreath(a?: MessageShown, b?: MessageShown): boolean {
  if (!a || !b || a.notice || b.notice) return false
  const near = Math.abs(b.at - a.at) < PAUSE_MS
  return near && a.from === b.from && a.device.id === b.device.id && dayOf(a.at) === dayOf(b.at)
}

function dayOf(time: number, now = Date.now()): string {
  const words = (at: number) => dateWords(at, { weekday: 'long', day: 'numeric', month: 'long' })
  const isThisYear = new Date(time).getFullYear() === new Date(now).getFullYear()
  if (!isThisYear) return dayWords(time)
  return words(time) === words(now) ? 'Today' : words(time)
}
