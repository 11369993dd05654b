import './look.css'
import { createRoot } from 'react-dom/client'
import { findDoor } from './api/door.ts'
import { Live } from './api/live.tsx'
import { Window } from './shell/window.tsx'

const place = document.getElementById('window')
if (!place) throw new Error('the page has no #window')

await findDoor()
createRoot(place).render(
  <Live>
    <Window />
  </Live>,
)
