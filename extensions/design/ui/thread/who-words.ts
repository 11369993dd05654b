/** Who made a version. A model keeps its name as it is: "tiny". */
export const whoWords = (who: string) => (who === 'you' ? 'You' : who)
