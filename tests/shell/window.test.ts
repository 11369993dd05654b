import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openShell } from './open-shell.ts'
import { until } from './until.ts'

test('the window shows the screens of its engine, and a home made there opens in its place', async (t) => {
  const shell = await openShell(t)
  const page = await shell.page()
  const failures: Error[] = []
  page.on('pageerror', (error) => failures.push(error))
  await page.getByRole('link', { name: 'Settings' }).click()
  await page.getByRole('button', { name: 'Homes' }).click()
  await page.evaluate(() => localStorage.setItem('whose', 'the first home’s'))
  await page.getByRole('button', { name: 'New home' }).click()
  const sheet = page.getByRole('dialog', { name: 'New home' })
  await sheet.getByLabel('Its name').fill('Work')
  await sheet.getByRole('button', { name: 'Make it' }).click()

  await until(() => page.isClosed())
  const next = await shell.page()
  await next.getByRole('heading', { name: 'Connect a model' }).waitFor()
  assert.equal(await next.evaluate(() => localStorage.getItem('whose')), null)
  assert.deepEqual(failures, [])
})

test('no link puts another page into the window, and only those of the web are opened outside', async (t) => {
  const outside: string[] = []
  const openOutside = async (address: string) => void outside.push(address)
  const shell = await openShell(t, {}, { openOutside })
  const page = await shell.page()
  await page.getByRole('main').waitFor()

  async function press(address: string, target: string) {
    await page.evaluate(
      ([href = '', target = '']) => {
        const link = Object.assign(document.createElement('a'), { href, target })
        document.body.append(link)
        link.click()
      },
      [address, target],
    )
  }
  for (const target of ['', '_blank']) {
    await press('file:///x.html', target)
    await press('vnc://a.example/', target)
    await press(`https://a.example/${target}`, target)
    await until(() => outside.includes(`https://a.example/${target}`))
  }
  assert.deepEqual(outside, ['https://a.example/', 'https://a.example/_blank'])
  await page.getByRole('main').waitFor()
  assert.match(shell.appWindow().address(), /^tessary-window:\/\/screens\/index\.html/)
})
