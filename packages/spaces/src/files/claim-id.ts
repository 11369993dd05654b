/** A space claims a thing once. */
export function claimId(space: string, thing: string): string {
  return `${space}/${thing}`
}
