import { Btn } from './btn.tsx'
import { Label } from './label.tsx'

/** Every piece in every state, to be looked at: `#/kit`. */
export default function KitPage() {
  return (
    <>
      <Label>Btn</Label>
      <Btn kind="go" onClick={() => {}}>
        Save
      </Btn>
    </>
  )
}
