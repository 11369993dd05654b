import { defineFunction } from '#packages/contracts'
import { drawPrice } from '../engine/asks/draw-price.ts'
import { addScreen, SCREEN_INPUT } from '../engine/asks/screen.ts'

export const fn = defineFunction({
  name: 'design.screen',
  tier: 'tool',
  says: 'Draw a new screen of a design from words, from a picture or screenshot, or from one of its reference frames (or add a blank one); starts a design when none is given',
  input: SCREEN_INPUT,
  effect: ['makes', 'spends'],
  makes: 'page',
  who: { role: 'pages' },
  estimate: (input) => (input.mode === 'blank' ? 0 : drawPrice(input)),
  story: {
    doing({ mode, name }) {
      if (mode === 'blank') return 'Adding a blank screen'
      const what = name?.trim() || 'a screen'
      return mode === 'from-words' ? `Drawing ${what}` : `Drawing ${what} from a picture`
    },
    done: (_, { summary }) => summary || 'Drawn',
  },
  run: addScreen,
})
