import { defineStorage } from '@tessary/extension-sdk'

export const storage = defineStorage({ own: ['greetings'] })
