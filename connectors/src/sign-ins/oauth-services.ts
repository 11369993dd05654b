/** How a service signs in by OAuth 2.0. */
export interface OAuthService {
  /** What its client’s variables begin with. */
  env: string
  /** The page where the person allows it. */
  authorize?: string
  token: string
  /** Where device codes come from. */
  device?: string
  scopes: string[]
  /** Further pairs of the authorize link. */
  extra?: Record<string, string>
}

const GOOGLE_SCOPE = 'https://www.googleapis.com/auth/'
const MICROSOFT = 'https://login.microsoftonline.com/common/oauth2/v2.0'

/** No client of ours is among them: each comes from the person, or from the environment. */
const OAUTH: Partial<Record<string, OAuthService>> = {
  // https://developers.google.com/identity/protocols/oauth2/native-app
  google: {
    env: 'GOOGLE',
    authorize: 'https://accounts.google.com/o/oauth2/v2/auth',
    token: 'https://oauth2.googleapis.com/token',
    scopes: [
      'openid',
      'email',
      `${GOOGLE_SCOPE}gmail.modify`,
      `${GOOGLE_SCOPE}gmail.send`,
      `${GOOGLE_SCOPE}calendar`,
      `${GOOGLE_SCOPE}drive.file`,
      `${GOOGLE_SCOPE}spreadsheets.readonly`,
    ],
    // Without these two a second sign-in brings no refresh token.
    extra: { access_type: 'offline', prompt: 'consent' },
  },
  // https://learn.microsoft.com/en-us/entra/identity-platform/v2-oauth2-device-code
  microsoft: {
    env: 'MICROSOFT',
    token: `${MICROSOFT}/token`,
    device: `${MICROSOFT}/devicecode`,
    scopes: [
      'offline_access',
      'User.Read',
      'Mail.ReadWrite',
      'Mail.Send',
      'Calendars.ReadWrite',
      'Files.ReadWrite',
    ],
  },
  // https://docs.github.com/en/apps/oauth-apps/building-oauth-apps/authorizing-oauth-apps#device-flow
  github: {
    env: 'GITHUB',
    token: 'https://github.com/login/oauth/access_token',
    device: 'https://github.com/login/device/code',
    scopes: ['repo', 'read:user'],
  },
  // https://www.dropbox.com/developers/documentation/http/documentation#oauth2-authorize
  dropbox: {
    env: 'DROPBOX',
    authorize: 'https://www.dropbox.com/oauth2/authorize',
    token: 'https://api.dropboxapi.com/oauth2/token',
    scopes: [],
    extra: { token_access_type: 'offline' },
  },
}

export function oauthOf(service: string) {
  return OAUTH[service]
}

/** For a way that signs in so. */
export function mustOauthOf(service: string): OAuthService {
  const signIn = OAUTH[service]
  if (!signIn) throw new Error(`${service} has no OAuth sign-in`)
  return signIn
}
