import { defineConnector } from '#packages/engine'
import { markOf } from '#packages/models'

export const connector = defineConnector({
  id: 'huggingface',
  name: 'Hugging Face',
  logo: markOf('huggingface', 'HF', '#d98a00'),
  line: 'models and datasets',
  for: ['chat', 'spaces'],
  can: 'Find models and datasets on the Hub, and read what they are and what they hold.',
  reads:
    'Reads public models and datasets, and with a key the private ones that it can see. Never changes them.',
  how: 'Public models and datasets need nothing. For private ones, paste a read token.',
  effort: 2,
  also: ['hub', 'datasets', 'models'],
})
