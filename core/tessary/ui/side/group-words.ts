import type { Group } from '../views.ts'

type Change = Group['changes'][number]

/** One change of a group, as its history tells it. */
export function changeWords({ kind, who, whoName, by, byName }: Change): string {
  const signer = byName === 'you' ? 'You' : byName
  switch (kind) {
    case 'make':
      return `${signer} made the group`
    case 'add':
      return who === by ? `${signer} came in` : `${signer} let ${whoName} in`
    case 'remove':
      return `${signer} took ${whoName} out`
    case 'admin':
      return `${signer} made ${whoName} an admin`
    case 'rename':
      return `${signer} renamed it`
    case 'leave':
      return `${signer} left`
  }
}
