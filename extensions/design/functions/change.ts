import { defineFunction } from '#packages/contracts'
import { drawPrice } from '../engine/asks/draw-price.ts'
import { CHANGE_INPUT, orderChange } from '../engine/asks/order-draw.ts'
import { shortLine } from '../engine/asks/short-line.ts'

export const fn = defineFunction({
  name: 'design.change',
  tier: 'tool',
  says: 'Change a design: its colours ("<project>/colours"), its sample content ("<project>/content"), one component ("<project>/component:Button"), one screen ("<project>/<screen>") or the whole project; only that changes',
  input: CHANGE_INPUT,
  effect: ['changes', 'spends'],
  makes: 'page',
  who: { role: 'pages' },
  estimate: (input) => drawPrice(input),
  story: {
    doing: ({ request }) => `Changing a design: ${shortLine(request, 60)}`,
    done: (_, { summary }) => summary || 'Changed',
  },
  run: orderChange,
})
