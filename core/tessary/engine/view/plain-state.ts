import { isRecord, present } from '#packages/contracts'
import type { FeatureState } from '../types/feature-state.ts'

type Shown = Record<string, unknown>

/** The view for the agent: without pictures, keys, links, or the words of anyone’s messages. */
export function plainState(n: FeatureState): Shown {
  const whole = n.on.view()
  const pairing = recordOrNone(whole.pairing)
  const offer = recordOrNone(pairing?.offer)
  const joining = recordOrNone(whole.joining)
  const backup = recordOrNone(whole.backup)
  return {
    ...whole,
    pairing: pairing
      ? {
          ...pick(pairing, 'state', 'until'),
          ...(offer && { offer: pick(offer, 'name', 'by', 'form') }),
        }
      : null,
    joining: joining ? pick(joining, 'handle', 'state', 'by', 'v') : null,
    friends: recordsIn(whole.friends).map((friend) => ({
      ...pick(friend, 'handle', 'name', 'state', 'ended', 'on'),
      compared: recordOrNone(friend.compare)?.compared === true,
    })),
    invites: recordsIn(whole.invites).length,
    profile: Boolean(whole.profile),
    knocks: recordsIn(whole.knocks).map((knock) => pick(knock, 'handle', 'dir')),
    chats: recordsIn(whole.chats).map((chat) => pick(chat, 'chat', 'unread')),
    groups: recordsIn(whole.groups).map((group) => ({
      ...pick(group, 'name', 'state'),
      members: recordsIn(group.members).length,
    })),
    backup: { n: recordOrNone(backup?.last)?.n ?? 0, kept: Boolean(backup?.place) },
  }
}

function pick(record: Shown, ...names: string[]): Shown {
  return present(Object.fromEntries(names.map((name) => [name, record[name]])))
}

function recordOrNone(value: unknown): Shown | undefined {
  return isRecord(value) ? value : undefined
}

function recordsIn(value: unknown): Shown[] {
  return Array.isArray(value) ? value.filter(isRecord) : []
}
