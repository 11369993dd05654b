import { chromium } from 'playwright-core'
import { chromeHere } from '../../engine/own-chrome.ts'

/** The Chrome that pages are drawn by: the one of this computer, else the one that comes along. */
export function openBrowser() {
  const executablePath = process.env.TESSARY_CHROME ?? chromeHere()
  // In a container it has no sandbox of its own. It sees nothing but our own pages.
  return chromium.launch({
    ...(executablePath && { executablePath }),
    args: ['--no-sandbox'],
  })
}
