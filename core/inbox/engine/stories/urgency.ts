import { RANK } from '../shared.ts'
import type { InboxItem, Urgency } from '../types.ts'

const WEEKDAY = '(?:mon|tues|wednes|thurs|fri|satur|sun)day'

/** The first that is found anywhere counts. “Today’s” and “Friday’s” name no deadline. */
const DEADLINES = [
  `\\b(?:due|by|before|until)\\s+(?:(?:this|next)\\s+)?(?:${WEEKDAY}|tomorrow|tonight|today|the\\s+\\d{1,2}(?:st|nd|rd|th)?|end of day|end of the week)\\b(?:\\s+(?:night|morning|evening)\\b)?(?!['’])`,
  "\\b(?:today|tonight|tomorrow|asap|urgent|deadline|eod)\\b(?!['’])",
  '\\b(?:at\\s+)?(?:\\d{1,2}:\\d\\d|\\d{1,2}\\s?[ap]m)\\b',
  `\\b(?:on\\s+)?${WEEKDAY}\\b(?!['’])`,
].map((pattern) => new RegExp(pattern, 'i'))

const SOON = /\b(?:today|tonight|asap|urgent|eod|end of (?:the )?day)\b/i
const CLOCK = /\d{1,2}:\d\d|\d\s?[ap]m\b/i
const OTHER_DAY = new RegExp(`\\b(?:tomorrow|next week|${WEEKDAY})\\b`, 'i')

/** By when an item wants the person: an app’s by its rank, a message by its own words. */
export function urgencyOf({ raised, rank, subject = '', text }: InboxItem): Urgency {
  if (raised) return rank >= RANK.hours ? 'hours' : rank >= RANK.today ? 'today' : 'whenever'

  const words = `${subject} ${text}`
  const deadline = deadlineIn(words)
  if (!deadline) return 'whenever'
  if (SOON.test(words) && !/\btomorrow\b/i.test(words)) return 'hours'
  if (CLOCK.test(deadline) && !OTHER_DAY.test(words)) return 'hours'
  return /\b(?:tomorrow|due)\b/i.test(words) ? 'today' : 'whenever'
}

/** The phrase that names a deadline: "due Friday", "5pm". */
export function deadlineIn(text: string): string | undefined {
  for (const pattern of DEADLINES) {
    const deadline = pattern.exec(text)?.[0]
    if (deadline)
      return deadline.replace(/\s+/g, ' ').replace(new RegExp(WEEKDAY, 'i'), capitalized)
  }
  return undefined
}

function capitalized(word: string) {
  return word.charAt(0).toUpperCase() + word.slice(1).toLowerCase()
}
