import React from 'react'
import { createRoot } from 'react-dom/client'

const client = { createRoot }
globalThis.__R = { React, client }

// Whoever mounts a screen then only finds that nothing is there.
globalThis.addEventListener('error', ({ error }) => {
  client.failed ??= error
})
