import './look.css'
import { createRoot } from 'react-dom/client'
import { Live } from './api/live.tsx'
import { openDoor } from './api/open-door.ts'
import { Window } from './shell/window.tsx'

const place = document.getElementById('window')
if (!place) throw new Error('the page has no #window')

void openDoor()
createRoot(place).render(
  <Live>
    <Window />
  </Live>,
)
