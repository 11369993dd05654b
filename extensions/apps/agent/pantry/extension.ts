export const extension = {
  id: 'pantry',
  name: 'Pantry',
  logo: '<path class="t2" d="M6 2.5h12V6H6z"/><path class="t1" fill-rule="evenodd" d="M5 7.5h14V21.5H5zM8 11v6h8v-6z"/>',
  what: 'What you have at home, and an agent that knows it',
  group: 'Made by you',
  rail: 'pinnable',
}
