import assert from 'node:assert/strict'
import { test } from 'node:test'
import { testFolder } from '../test-folder.ts'
import { renderComponent } from './render-component.ts'
import { testRenderer } from './test-renderer.ts'

test('a component is shown by its examples, each on its own', async (t) => {
  const dir = testFolder(t, {
    'src/components/Card.tsx': `export const Card = ({ title }) => <h2>{title.trim()}</h2>
      export const examples = [
        { name: 'Tea <b>', props: { title: 'Tea' } },
        { name: 'Nothing' },
        { props: { title: 'Last' } },
      ]`,
    'src/components/Dot.tsx': 'export default () => <i onClick={() => {}}>.</i>',
    'src/components/Odd.tsx': 'export const odd = 1',
  })
  const inRenderer = testRenderer(t)
  const show = (name: string) => inRenderer(() => renderComponent(dir, name, 'dark'))

  const card = await show('Card')
  assert.deepEqual(card.examples, [
    { name: 'Tea <b>' },
    { name: 'Nothing', error: "Cannot read properties of undefined (reading 'trim')" },
    { name: 'Card' },
  ])
  assert.match(card.html, /<h2>Tea<\/h2><figcaption>Tea &lt;b&gt;</)
  assert.match(card.html, /data-theme="dark"/)

  const dot = await show('Dot')
  assert.deepEqual(dot.examples, [{ name: 'Dot' }])
  const failing = [await show('Odd'), await show('None')].map(({ error }) => error)
  assert.deepEqual(failing, ['Odd exports no component called Odd.', 'There is no component None.'])
})
