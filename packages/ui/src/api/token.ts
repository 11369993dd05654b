const KEPT_AS = 'token'

/** The door’s token comes in the link. It stays with this tab, and leaves the address at once. */
export function takeToken(): string {
  const { searchParams, pathname, hash } = new URL(location.href)
  const token = searchParams.get('token')
  if (token) {
    keepToken(token)
    history.replaceState(null, '', pathname + hash)
  }
  return token ?? sessionStorage.getItem(KEPT_AS) ?? ''
}

export function keepToken(token: string) {
  sessionStorage.setItem(KEPT_AS, token)
}

/** The token in what a person pasted: the link that has it, or the token alone. */
export function tokenIn(pasted: string): string {
  const [, inLink] = /[?&]token=([^&#\s]+)/.exec(pasted) ?? []
  return inLink ? decodeURIComponent(inLink) : pasted.trim()
}
