const KEPT_AS = 'token'

/** The door’s token comes in the link. It stays with this tab, and leaves the address at once. */
export function takeToken(): string {
  const { searchParams, pathname, hash } = new URL(location.href)
  const token = searchParams.get('token')
  if (token) {
    sessionStorage.setItem(KEPT_AS, token)
    history.replaceState(null, '', pathname + hash)
  }
  return token ?? sessionStorage.getItem(KEPT_AS) ?? ''
}

/** Takes what the person typed: the token, or the whole link that has it. */
export function enterToken(typed: string) {
  const [, inLink] = /[?&]token=([^&#\s]+)/.exec(typed) ?? []
  sessionStorage.setItem(KEPT_AS, inLink ? decodeURIComponent(inLink) : typed.trim())
  location.reload()
}
