/*
 * Defines the connector's storage under the id `huggingface`.
 */
import { defineStorage } from '#packages/store'

export const storage = defineStorage({ id: 'huggingface', kind: 'connector' })
