import type { TargetId } from './targets.ts'

const SITE = 'website|web site|webpage|web page'
const NATIVE = 'app|apps|application|version|screen|screens|ui'

/** What each phrase asks for. What one group finds, the later ones don’t see. */
const PHRASES: { phrase: RegExp; targets: TargetId[] }[] = [
  {
    phrase: words(`mobile (?:${SITE}|web|site)|(?:${SITE}|site) (?:for|on) (?:phones|mobile)`),
    targets: ['mobile'],
  },
  {
    phrase: words(
      `${SITE}|landing page|homepage|home page|web app|microsite|responsive site|responsive page`,
    ),
    targets: ['desktop', 'mobile'],
  },
  {
    phrase: words(`(?:ipad|tablet)\\s+(?:${NATIVE})|app for (?:the |an |a )?(?:ipad|tablet)|ipad`),
    targets: ['tablet-app'],
  },
  {
    phrase: words(
      `(?:iphone|ios|android|phone|mobile)\\s+(?:${NATIVE})|app for (?:the |an |a )?(?:iphone|phone|android)|mobile[- ]first app`,
    ),
    targets: ['phone-app'],
  },
  {
    phrase: words(
      '(?:desktop|mac|macos|windows|electron)\\s+(?:app|apps|application|version|ui)|app for (?:the |a )?(?:mac|desktop|windows)',
    ),
    targets: ['desktop-app'],
  },
]

const APP = words('apps?')

/** "A logo for our website" asks for a logo. */
const ABOUT_SOMETHING_THERE =
  /(?<![\p{L}\p{N}_])for\s+(?:our|my|the|their|your|his|her|its)\s+(?:\S+\s+)?$/u
const FAR = 30

/** The targets that a request for a new design names, in the order it says them. */
export function targetFromWords(text: string): TargetId[] | undefined {
  let left = ` ${text.toLowerCase()} `
  const asked: { at: number; targets: TargetId[] }[] = []
  for (const { phrase, targets } of PHRASES) {
    for (const { index: at } of left.matchAll(phrase)) {
      if (!isAboutSomethingThere(left, at)) asked.push({ at, targets })
    }
    left = left.replace(phrase, (found) => ' '.repeat(found.length))
  }
  if (asked.length === 0) return left.search(APP) >= 0 ? ['phone-app'] : undefined

  asked.sort((a, b) => a.at - b.at)
  return [...new Set(asked.flatMap(({ targets }) => targets))]
}

/** How a request says that a design becomes something else, up to the words for what it becomes. */
const TURNS: { opening: RegExp; closing?: RegExp }[] = [
  {
    opening: words('(?:make|draw|turn|do|build) an? ', ''),
    closing: words(' (?:of|from|out of) (?:it|this|them|the design)'),
  },
  {
    opening: words(
      '(?:make|turn|change|switch|convert|redo|redraw|rework|rebuild) (?:it|this|them|the design|everything|the screens|the whole thing|all of it) (?:(?:into|to|as|for) )?(?:(?:an?|the) )?(?=\\S)',
      '',
    ),
  },
  { opening: words('(?:as|into) an? ', ''), closing: words(' (?:instead|again|too|as well)') },
  { opening: /^ (?:an? )?/g, closing: words(' (?:instead|again|too|as well)') },
]

const BY_ONE_WORD: Readonly<Record<string, TargetId>> = {
  iphone: 'phone-app',
  phone: 'phone-app',
  phones: 'phone-app',
  android: 'phone-app',
  mobile: 'mobile',
  ipad: 'tablet-app',
  tablet: 'tablet-app',
  tablets: 'tablet-app',
  mac: 'desktop-app',
  desktop: 'desktop-app',
  windows: 'desktop-app',
}

/** The targets that a request turns a design into: "make a phone app of it". */
export function targetChange(text: string): TargetId[] | undefined {
  const plain = ` ${text.toLowerCase()} `.replace(/[\s.,;:!?]+/g, ' ')
  for (const { opening, closing } of TURNS) {
    const rest = between(plain, opening, closing)
    if (rest === undefined) continue
    const first = rest.trim().split(' ').slice(0, 3)
    const one = first[0] ?? ''
    const target = Object.hasOwn(BY_ONE_WORD, one) ? BY_ONE_WORD[one] : undefined
    return targetFromWords(first.join(' ')) ?? (target && [target])
  }
  return undefined
}

/**
 * What stands between the first opening and the closing after it. An opening without one means
 * that no later opening has one either, so that a long text is read once.
 */
function between(text: string, opening: RegExp, closing?: RegExp) {
  const start = text.matchAll(opening).next().value
  if (!start) return undefined
  const rest = text.slice(start.index + start[0].length)
  if (!closing) return rest
  const end = rest.search(closing)
  return end > 0 ? rest.slice(0, end) : undefined
}

function isAboutSomethingThere(text: string, at: number) {
  // One character more than counts, so that "for" is seen to be a word of its own.
  const before = ABOUT_SOMETHING_THERE.exec(text.slice(Math.max(0, at - FAR - 1), at))
  return before !== null && before[0].length <= FAR
}

/** A pattern that begins and ends where words do, in any script. */
function words(pattern: string, end = '(?![\\p{L}\\p{N}_])') {
  const start = pattern.startsWith(' ') ? '' : '(?<![\\p{L}\\p{N}_])'
  return new RegExp(`${start}(?:${pattern})${end}`, 'gu')
}
