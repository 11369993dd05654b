/** Of a post that X doesn’t give. */
export const GONE = {
  line: 'X doesn’t give this tweet.',
  fix: 'It may be deleted or private: open it on X to see.',
}
