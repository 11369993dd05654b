/** https://developers.google.com/workspace/gmail/api/reference/rest */
export const GMAIL = 'https://gmail.googleapis.com/gmail/v1/users/me'

/** https://developers.google.com/workspace/calendar/api/v3/reference */
export const CAL_API = 'https://www.googleapis.com/calendar/v3'

/** The events of the account’s own calendar. */
export const CAL = `${CAL_API}/calendars/primary/events`

/** https://developers.google.com/workspace/sheets/api/reference/rest */
export const SHEETS = 'https://sheets.googleapis.com/v4/spreadsheets'

/** Whose key it is: https://developers.google.com/identity/openid-connect/openid-connect */
export const USERINFO = 'https://openidconnect.googleapis.com/v1/userinfo'

/** An address with its query; a list stands once for each value, and undefined not at all. */
export function queried(
  address: string,
  query: Record<string, string | number | string[] | undefined>,
): string {
  const pairs = Object.entries(query).flatMap(([name, value]) =>
    [value ?? []].flat().map((each) => `${name}=${encodeURIComponent(each)}`),
  )
  return `${address}?${pairs.join('&')}`
}
