import { present, type WebForm, type WorkForm } from '#packages/contracts'
import { formOfName } from '../device/form.ts'

/** What a phone or browser is: its form is guessed from its name where it didn’t say. */
export function about<Form extends WebForm | WorkForm>(device: {
  name: string
  form?: Form
  browser?: string
}) {
  return present({ form: device.form ?? formOfName(device.name), browser: device.browser })
}
