import { defineOffers } from '#packages/engine'

export const offers = defineOffers([
  {
    item: 'folder',
    label: 'Add a folder',
    chip: 'Folder',
    noun: ['folder', 'folders'],
    many: 'folders',
    pick: 'files',
    walk: true,
    reads: 'files.read',
    input: { file: '$address' },
    card: 'Its files by name and the text of the readable ones; with .git in it, a repository',
    typed: '~/Documents/Notes',
    hint: 'Its files are read where they are. Nothing is copied or changed.',
  },
  {
    item: 'file',
    label: 'Add a file',
    chip: 'File',
    noun: ['file', 'files'],
    many: 'files',
    pick: 'files',
    reads: 'files.read',
    input: { file: '$address' },
    card: 'Its text, or what it is when it has none',
    typed: '~/Documents/Notes/plan.md',
    hint: 'It is read where it is. Nothing is copied or changed.',
  },
])
