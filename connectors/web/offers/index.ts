import { defineOffers } from '#packages/engine'

export const offers = defineOffers([
  {
    item: 'link',
    label: 'Add a link',
    chip: 'Link',
    noun: ['page', 'pages'],
    many: 'links',
    pick: 'link',
    reads: 'web.read',
    input: { link: '$address' },
    card: 'The page as plain text',
    typed: 'https://… One link a line.',
    hint: 'Each page is read once now and again when you ask. A link to GitHub goes in as what it is.',
  },
  {
    item: 'site',
    label: 'Add a site to watch',
    chip: 'Site',
    noun: ['site', 'sites'],
    many: 'sites',
    pick: 'link',
    card: 'The page, and what changed since the last read',
    soon: true,
  },
])
