import { isRecord } from '#packages/contracts'
import { isOrg } from '../accounts.ts'

/** Whether something that GitHub lists names the organisation as its owner, and nobody else. */
export function isInOrg(item: unknown): boolean {
  if (!isRecord(item)) return false
  const owners = ownersOf(item).filter((owner) => owner !== undefined && owner !== null)
  return owners.length > 0 && owners.every(isOrg)
}

/** An owner that can’t be read is the empty one, which is nobody’s. */
function ownersOf({ repository_url: address, repository, full_name: name, owner }: GhItem) {
  const owners = [ownerInAddress(address), ownerInName(name), loginOf(owner)]
  if (repository === undefined || repository === null) return owners
  if (!isRecord(repository)) return [...owners, '']
  return [
    ...owners,
    loginOf(repository.owner),
    ownerInName(repository.full_name),
    ownerInAddress(repository.url),
  ]
}

type GhItem = Record<string, unknown>

function loginOf(owner: unknown): unknown {
  return isRecord(owner) ? owner.login : undefined
}

function ownerInName(name: unknown): unknown {
  return typeof name === 'string' ? name.split('/', 1)[0] : name
}

function ownerInAddress(address: unknown): unknown {
  if (typeof address !== 'string') return address
  return /^https:\/\/api\.github\.com\/repos\/([^/]+)/i.exec(address)?.[1] ?? ''
}
