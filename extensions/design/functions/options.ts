import { defineFunction } from '#packages/contracts'
import { drawPrice } from '../engine/asks/draw-price.ts'
import { OPTIONS_INPUT, orderOptions } from '../engine/asks/order-draw.ts'

export const fn = defineFunction({
  name: 'design.options',
  tier: 'tool',
  says: 'Draw 2 to 4 options of a change (to the colours, a component, a screen or the project), beside what is there, to pick from',
  input: OPTIONS_INPUT,
  effect: ['makes', 'spends'],
  makes: 'page',
  who: { role: 'pages' },
  estimate: (input) => drawPrice(input, input.count),
  story: {
    doing: ({ count }) => `Drawing ${count} options`,
    done: (_, { summary }) => summary || 'Drawn',
  },
  run: orderOptions,
})
