import { ADDRESSES } from '#packages/models'

export const HUB = ADDRESSES.huggingface

/** https://huggingface.co/docs/hub/api */
export const HUB_API = `${HUB}/api`

/** What datasets hold: https://huggingface.co/docs/dataset-viewer */
export const ROWS = 'https://datasets-server.huggingface.co'

export const WHOAMI = `${HUB_API}/whoami-v2`

/** How a call names one of several accounts. */
export const ACCOUNT = 'the Hugging Face user name, like ada; none named, the first'
