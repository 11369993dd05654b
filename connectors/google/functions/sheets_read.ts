import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { readSheet } from '../sheets/read-sheet.ts'

export const fn = defineFunction({
  name: 'sheets.read',
  app: 'google',
  tier: 'read',
  says: withAccount(
    'Read a Google Sheet, or a range of it (Sheet1!A1:D50). Never changes it',
    ACCOUNT,
  ),
  input: z.object({
    sheet: z.string().min(1).describe('Its link or its id'),
    range: z.string().optional().describe('In A1 notation; the first tab unless given'),
  }),
  effect: ['reads'],
  needs: ['google'],
  story: {
    doing: () => 'Reading the sheet',
    done: (_, { summary }) => summary ?? 'Read the sheet',
  },
  run: readSheet,
})
