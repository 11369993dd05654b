import { defineOffers } from '#packages/engine'

export const offers = defineOffers([
  {
    item: 'project',
    label: 'Add a Code project',
    chip: 'Project',
    noun: ['Code project', 'Code projects'],
    many: 'projects',
    pick: 'things',
    thing: { app: 'code', kinds: ['project'] },
    card: 'Its README, recent sessions and changes',
  },
])
