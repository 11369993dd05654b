import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openWindow } from './open-window.ts'

test('a model is added, does Chat’s work, and is taken out again', async (t) => {
  const { engine, page } = await openWindow(t)
  const main = page.getByRole('main')
  const pill = main.getByRole('button', { name: 'Model: tiny' })
  const goTo = (place: string) => page.goto(`${engine.page}#/models${place}`)

  await goTo('/add')
  await main.getByRole('button', { name: 'My Box' }).click()
  await main.getByRole('button', { name: 'Add', exact: true }).click()
  await main.getByRole('button', { name: 'In library' }).click()
  await main.getByRole('heading', { name: 'tiny', level: 1 }).waitFor()

  await page.getByRole('button', { name: 'Who does the work' }).click()
  await main.getByRole('button', { name: /^Chat: / }).click()
  await main.getByRole('menuitemradio', { name: /^tiny/ }).click()
  await main.getByRole('button', { name: 'Chat: tiny' }).waitFor()
  await page.getByRole('link', { name: /^Chat/ }).click()
  await pill.waitFor()

  await goTo('/my-box%2Forg%2Ftiny')
  await main.getByText(/^Chat stops until you pick another/).waitFor()
  await main.getByRole('button', { name: 'Remove from library' }).click()
  await page.getByText(/^Took tiny out of your library/).waitFor()
  await page.getByRole('button', { name: 'Undo' }).last().click()
  await main.getByRole('button', { name: /^tiny/ }).waitFor()
  const { models } = await engine.ask<{ models: { id: string }[] }>('GET /models/library')
  assert.ok(models.some(({ id }) => id === 'my-box/org/tiny'))
})
