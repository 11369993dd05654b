import { defineFunction } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { MAKE_INPUT } from '../engine/make/make-input.ts'
import { priceOfMake } from '../engine/make/price-of-make.ts'
import { startMake } from '../engine/make/start-make.ts'

const MOST_LETTERS = 80

export const fn = defineFunction({
  name: 'threed.make',
  tier: 'action',
  says: `Make a 3D model from words or from photos of one thing through Runware: tier quick (TRELLIS.2, about $0.06, the default; from words a picture is drawn first), good (Hunyuan 3D 3.1 Rapid, $0.23; from 2 to 4 photos Tripo 3.1, $0.40) or best (Meshy-6 from words $0.80; Rodin Gen-2 from 1 to 5 photos $0.40; Hunyuan 3D 3.1 Pro from 8 set views $0.53); or pull one thing out of a busy photo (pull, SAM 3D Objects, about $0.01); with model, a new version of one; it lands in Your work › 3D as a GLB. For 20 or more photos or a video, threed.make_from_photos makes it on this ${platformWords().computer}, free`,
  input: MAKE_INPUT,
  effect: ['makes', 'spends'],
  makes: 'file',
  estimate: async (input) => (await priceOfMake(input)).total,
  story: {
    doing({ words = '', pull }) {
      const [line = ''] = words.trim().split(/\r?\n/)
      if (line) return `Making a 3D model: ${line.slice(0, MOST_LETTERS)}`
      return pull ? 'Pulling one thing out of a photo, in 3D' : 'Making a 3D model from a photo'
    },
    done: (_, { summary }) => summary ?? '3D is making it',
  },
  undo: 'Stop it; nothing of a new model is kept.',
  run: startMake,
})
