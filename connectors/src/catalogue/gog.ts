import type { GogAccount } from '../types.ts'

/** The page of the Google program’s own project. */
export const GOG_PAGE = 'https://gogcli.sh'

export const GOG_GET =
  'Install gog in the Lab: open the Terminal’s settings, find gog under Programs, and press Install.'

/** The account that the Google program uses unless one is named. */
export function firstAccount(accounts: GogAccount[]): GogAccount | undefined {
  return accounts.find(({ client }) => client === 'default') ?? accounts[0]
}
