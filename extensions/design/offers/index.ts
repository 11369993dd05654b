import { defineOffers } from '#packages/engine'

export const offers = defineOffers([
  {
    item: 'project',
    label: 'Add a Design project',
    chip: 'Project',
    noun: ['Design project', 'Design projects'],
    many: 'projects',
    pick: 'things',
    thing: { app: 'design', kinds: ['project'] },
    card: 'Its pages, their states and open comments',
  },
])
