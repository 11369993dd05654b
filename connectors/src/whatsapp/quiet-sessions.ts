/*
 * The code beneath the WhatsApp library prints each session that it opens or closes, private keys
 * included. Whoever imports this module keeps them off the console.
 */
for (const level of ['info', 'warn'] as const) {
  const print = console[level]
  console[level] = (...words: unknown[]) => {
    if (!words.some(isSession)) print(...words)
  }
}

function isSession(value: unknown) {
  return value instanceof Object && value.constructor.name === 'SessionEntry'
}
