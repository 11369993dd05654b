import type { Catalogue } from '../engine/types/catalogue.ts'

/** The tools that the Lab knows, and the ways to install them. */
export const CATALOGUE: Catalogue = {
  tools: [],
  ways: {},
  terminal: { name: 'Terminal', line: 'This device’s own shell, with your own prompt' },
  checked: '2027-01-01',
}
