import { defineOffers } from '#packages/engine'

export const offers = defineOffers([
  {
    item: 'file',
    label: 'Add a file',
    chip: 'File',
    noun: ['Figma file', 'Figma files'],
    many: 'files',
    pick: 'link',
    reads: 'figma.file',
    input: { link: '$address' },
    link: '^https?://(?:www\\.)?figma\\.com/(?:file|design)/[\\w-]+.*$',
    card: 'Its pages and frames by name',
    typed: 'https://www.figma.com/design/…',
    hint: 'Its pages and frames are read now, and again on each refresh.',
  },
  {
    item: 'page',
    label: 'Add a page',
    chip: 'Page',
    noun: ['Figma page', 'Figma pages'],
    many: 'pages',
    pick: 'link',
    card: 'The page’s frames by name, and its comments',
    soon: true,
  },
])
