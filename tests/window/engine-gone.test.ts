import { test } from 'node:test'
import { openWindow } from './open-window.ts'
import { windowEngine } from './window-engine.ts'

test('the window outlives its engine, with what was typed in it', async (t) => {
  const { engine, home, model, page } = await openWindow(t)
  const main = page.getByRole('main')
  const write = main.getByRole('textbox', { name: 'Write to Chat' })
  await write.fill('Good morning')
  await engine.kill()
  const away = page.getByText('The Tessary isn’t answering. Trying again…')
  await away.waitFor()

  const { port } = new URL(engine.door)
  const again = await windowEngine(home, { TESSARY_PORT: port })
  t.after(again.stop)
  await away.waitFor({ state: 'detached' })
  model.script({ text: 'Hello.' })
  await main.getByRole('button', { name: 'Send' }).click()
  await main.getByText('Hello.', { exact: true }).waitFor()
  await main.getByText('Good morning', { exact: true }).waitFor()
})
