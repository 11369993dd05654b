/** A route of this computer’s door that a phone may use. */
export interface PhoneRoute {
  method: string
  /** Matches the whole path, with its query where the route takes one. */
  path: RegExp
}

/** All that a phone may ask of this computer: whatever isn’t here doesn’t exist for it. */
export const PHONE_ROUTES: readonly PhoneRoute[] = [
  route('GET', '/runs?'),
  route('GET', '/asks?'),
  route('POST', '/asks/<id>'),
  route('GET', '/signals?'),
  route('GET', '/tessary/today?'),
  route('GET', '/tessary/island'),
  route('GET', '/tessary/threads?'),
  route('GET', '/tessary/threads/<id>?'),
  route('POST', '/tessary/threads'),
  route('POST', '/tessary/threads/<id>/(say|stop)'),
  route('GET', '/tessary/files/<id>'),
  route('POST', '/tessary/uploads'),
  route('POST', '/tessary/needs/<id>/(done|snooze)'),
  route('POST', '/tessary/asks/<id>/start'),
  route('POST', '/tessary/tasks/<id>/stop'),
  route('GET', '/inbox/for-you?'),
  route('GET', '/tessary/friends'),
  route('GET', '/tessary/groups'),
  route('POST', '/tessary/invites'),
  route('GET', '/tessary/invites/<id>'),
  route('POST', '/tessary/invites/<id>/(choice|given|forget|cancel)'),
  route('POST', '/tessary/handed/themes'),
  route('POST', '/tessary/themes/shared'),
]

/** A "?" at the end of the path says that a query may follow. */
function route(method: string, path: string): PhoneRoute {
  const pattern = path.replaceAll('<id>', '[^/?#]+').replace(/\?$/, '(\\?.*)?')
  return { method, path: new RegExp(`^${pattern}$`, 's') }
}

export function isPhoneRoute(method: string, path: string): boolean {
  return PHONE_ROUTES.some(
    (known) => known.method === method.toUpperCase() && known.path.test(path),
  )
}

/** A route that presses a button on this computer for a phone. */
export interface PhonePress {
  name: string
  method: string
  /** Matches the whole path, without a query. */
  path: RegExp
  args: readonly string[]
  /** The function that the press runs. */
  fn?: string
}

export const PHONE_PRESSES: readonly PhonePress[] = [
  {
    name: 'mark',
    method: 'POST',
    path: /^\/tessary\/needs\/[^/?#]+\/(done|snooze)$/,
    args: ['need', 'until'],
    fn: 'inbox.mark',
  },
  {
    name: 'start',
    method: 'POST',
    path: /^\/tessary\/asks\/[^/?#]+\/start$/,
    args: ['ask'],
  },
]

/** What a phone’s press may run although it changes things. */
export const PRESS_FNS: readonly string[] = PHONE_PRESSES.flatMap(({ fn }) => fn ?? [])

/** The answer that starts a spending job which a phone’s turn asked for. */
export const START = 'start'

export function pressOfRoute(method: string, path: string): PhonePress | undefined {
  return PHONE_PRESSES.find(
    (press) => press.method === method.toUpperCase() && press.path.test(withoutQuery(path)),
  )
}

const ASKED: readonly [method: string, path: RegExp, name: string][] = [
  ['GET', /^\/tessary\/today$/, 'today'],
  ['GET', /^\/tessary\/island$/, 'island'],
  ['GET', /^\/tessary\/threads$/, 'threads'],
  ['GET', /^\/tessary\/threads\/[^/]+$/, 'thread'],
  ['GET', /^\/tessary\/files\//, 'file'],
  ['GET', /^\/asks$/, 'asks'],
  ['POST', /^\/asks\/[^/]+$/, 'answer'],
  ['POST', /^\/tessary\/asks\/[^/]+\/start$/, 'answer'],
  ['GET', /^\/runs$/, 'runs'],
  ['GET', /^\/signals$/, 'signals'],
  ['POST', /\/stop$/, 'stop'],
  ['POST', /^\/tessary\/needs\/[^/]+\/(done|snooze)$/, 'mark'],
  ['GET', /^\/inbox\/for-you$/, 'inbox'],
]

/** What a phone’s request is called among the latest talk; some aren’t told. */
export function askedOf(method: string, path: string): string | undefined {
  const entry = ASKED.find(
    ([known, pattern]) => known === method.toUpperCase() && pattern.test(withoutQuery(path)),
  )
  return entry?.[2]
}

function withoutQuery(path: string): string {
  return path.split('?', 1)[0] ?? ''
}

/** The kinds of threads that a phone lists. */
export const THREAD_KINDS = [
  'chat',
  'code',
  'lab',
  'design',
  'inbox',
  'automation',
  'make',
] as const
export type ThreadKind = (typeof THREAD_KINDS)[number]

/** Until when a phone can put off what the Inbox wants. */
export const SNOOZE_UNTIL = ['later-today', 'tomorrow', 'next-week'] as const
