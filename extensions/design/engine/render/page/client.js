import React from 'react'
import { createRoot } from 'react-dom/client'

globalThis.__R = { React, client: { createRoot } }
