import { z } from 'zod'
import { defineFunction } from '#packages/contracts'

const PAGES = {
  general: 'General',
  accounts: 'Accounts',
  apps: 'Apps',
  asking: 'Asking first',
  spending: 'Spending',
  themes: 'Themes',
}

type Page = keyof typeof PAGES

export const fn = defineFunction({
  name: 'settings.open',
  tier: 'read',
  says: 'Show the person a page of Settings',
  input: z.object({ page: z.enum(Object.keys(PAGES) as Page[]).default('general') }),
  effect: ['reads'],
  story: {
    doing: ({ page }) => `Opening ${nameOf(page)}`,
    done: ({ page }) => `Opened ${nameOf(page)}`,
  },
  async run({ page }) {
    return { summary: nameOf(page), open: `#/settings/${page}` }
  },
})

function nameOf(page: Page): string {
  return `Settings › ${PAGES[page]}`
}
