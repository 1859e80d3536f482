/** What any restaurant may say of itself, until it has written its own. */
export const VALORES_NOSOTROS = [
  {
    title: 'Todos caben',
    text: 'Familias, amigos, parejas o tú solo: aquí te sientes en casa.',
  },
  { title: 'Sabor que se recuerda', text: 'Recetas propias que dan ganas de volver.' },
  { title: 'Buen servicio', text: 'Te atendemos con gusto, a ti y a los tuyos.' },
  { title: 'Calidad y frescura', text: 'Ingredientes frescos y platillos preparados al momento.' },
] as const
