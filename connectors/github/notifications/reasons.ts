interface Reason {
  /** The Inbox keeps it as the item’s text and reads the reason back from it: each must differ. */
  text: string
  /** For lists. */
  why: string
}

/**
 * Why GitHub notifies the person, in words.
 * https://docs.github.com/en/rest/activity/notifications#about-notification-reasons
 */
const REASONS = new Map<string, Reason>([
  [
    'approval_requested',
    { text: 'Your approval is asked for a deployment.', why: 'approval asked' },
  ],
  ['assign', { text: 'You were assigned.', why: 'assigned to you' }],
  ['author', { text: 'There is new activity on what you opened.', why: 'you opened it' }],
  ['ci_activity', { text: 'A workflow run of yours has ended.', why: 'your workflow run' }],
  ['comment', { text: 'There is new activity where you commented.', why: 'you commented' }],
  ['invitation', { text: 'You accepted an invitation to contribute.', why: 'you were invited' }],
  ['manual', { text: 'There is new activity where you subscribed.', why: 'you subscribed' }],
  [
    'member_feature_requested',
    { text: 'Members of your organisation ask for a feature.', why: 'a feature asked' },
  ],
  ['mention', { text: 'You were mentioned.', why: 'you were mentioned' }],
  ['review_requested', { text: 'Your review is asked for.', why: 'review asked' }],
  [
    'security_advisory_credit',
    { text: 'You were credited for a security advisory.', why: 'you were credited' },
  ],
  [
    'security_alert',
    { text: 'A security problem was found in a repository of yours.', why: 'security alert' },
  ],
  [
    'state_change',
    { text: 'There is new activity where you changed the state.', why: 'you changed its state' },
  ],
  ['subscribed', { text: 'There is new activity in a repository you watch.', why: 'you watch it' }],
  ['team_mention', { text: 'Your team was mentioned.', why: 'your team was mentioned' }],
])

const NO_REASON = 'There is new activity on this.'

export function reasonText(reason: string | undefined): string {
  return REASONS.get(reason ?? '')?.text ?? NO_REASON
}

/** Why, in a few words; GitHub’s own word for a reason that isn’t known here. */
export function whyOf(reason: string | undefined): string | undefined {
  return REASONS.get(reason ?? '')?.why ?? reason
}

/** The reason of a kept notification, by its text. */
export function reasonOf(text: unknown): string | undefined {
  for (const [reason, words] of REASONS) if (words.text === text) return reason
  return undefined
}

/** Worth an item although nobody has commented since: something else has happened. */
export const EVENTS = new Set([
  ...['approval_requested', 'assign', 'author', 'ci_activity', 'invitation', 'review_requested'],
  ...['member_feature_requested', 'security_advisory_credit', 'security_alert', 'state_change'],
])

/** They ask the person to do something, until the conversation is over. */
export const ASKS_YOU = new Set(['approval_requested', 'assign', 'review_requested'])

/** The person is one of those behind it. */
export const NAMES_YOU = new Set(['approval_requested', 'assign', 'author', 'review_requested'])

/** It is about something of the person’s. */
export const YOURS = new Set(['author', 'ci_activity', 'state_change'])
