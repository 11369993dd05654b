import { Btn } from '#packages/ui'
import { Diff, FilesDiff } from '../diff/index.ts'

const LINES = Array.from({ length: 30 }, (_, at) => `const shelf${at} = teas[${at}]`)

const BEFORE = {
  'program.js': [`when('slack.message')`, ...LINES, `notify('New tea')`].join('\n'),
  'scripts/old.py': 'print("tea")\n',
  'assets/leaf.png': null,
}
const AFTER = {
  'program.js': [
    `when('slack.message', { in: 'orders' })`,
    ...LINES.with(
      14,
      `const shelf14 = teas.find(({ name }) => name === '${'Darjeeling '.repeat(12)}')`,
    ),
    `notify('New tea')`,
    `keep('Orders')`,
  ].join('\n'),
  'scripts/count_the_orders.py': 'total = 0\nfor order in orders:\n\ttotal += order.sum\n',
  'assets/leaf.png': null,
}

export const DIFFS = { Diff: Cut, FilesDiff: () => <FilesDiff before={BEFORE} after={AFTER} /> }

function Cut() {
  const lines = [' .tea {', '-  color: green;', '+  color: var(--ink);', ' }']
  return (
    <>
      <Diff
        diff={{
          path: `src/${'a-long-way-down/'.repeat(8)}tea.css`,
          kind: 'changed',
          added: 41,
          removed: 1,
          hunks: [{ a: 12, b: 12, lines }],
          cut: 40,
        }}
        onWhole={() => Promise.reject(new Error('The step is gone.'))}
        aside={
          <Btn kind="quiet sm" onClick={() => {}}>
            Open
          </Btn>
        }
      />
      <Diff
        diff={{ path: 'hero.png', kind: 'new', added: 0, removed: 0, hunks: [], large: true }}
      />
    </>
  )
}
