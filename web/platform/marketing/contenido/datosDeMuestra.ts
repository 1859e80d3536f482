// Everything in this file is made up: the restaurant, its town, its prize, the people, the company and its address.
// Whoever runs the platform puts their own in its place, with the pictures that it names.

interface Hito {
  /**
   * Free text such as "Marzo 2025", not a date that could be sorted; `hitos` is kept from oldest
   * to newest by hand.
   */
  readonly fecha: string
  readonly titulo: string
  readonly texto: string
}

/**
 * `satisfies` holds each entry of `logros` against this shape, so a missing or misspelt field
 * fails the type check.
 */
interface Logro {
  readonly titulo: string
  readonly texto: string
}

interface MiembroEquipo {
  readonly nombre: string
  readonly puesto: string
  readonly texto: string
  /**
   * May be missing, as it is for the one member listed below, so whatever draws the team has to
   * manage without a picture.
   */
  readonly foto?: string
}

/**
 * Goes into the restaurant's town, the prize, the title of the first achievement and the legal
 * address, so that the four cannot differ: the prize becomes "Mejor Sushi de Puerto Jacaranda".
 * The restaurant's name has no such constant and is written out wherever it occurs.
 */
const CIUDAD = 'Puerto Jacaranda'

/** The first restaurant that ran the platform. */
export const CASO_EXITO = {
  nombre: 'Pelkor Sushi',
  ciudad: CIUDAD,
  sitio: 'https://pelkor-sushi.example',
  /** White, for dark grounds. */
  logo: '/casos/pelkor/logo.svg',
  /** Beside it lie `-480.webp` and `-960.webp`. */
  foto: '/casos/pelkor/equipo.jpg',
  fotoAlt: 'El equipo de Pelkor Sushi detrás de la barra',
  /** Ends in the town. */
  premio: `Mejor Sushi de ${CIUDAD}`,
  premioEvento: 'Premios Palillo de Oro 2026',
  cita: 'Cada función de Tavrix empezó como un problema de un viernes por la noche.',
  citaAutor: 'Nilo Pelkor',
  citaPuesto: 'Fundador de Pelkor Sushi y de Tavrix',
  inicio: 'marzo de 2025',
  duracion: 'más de un año',
  hitos: [
    {
      fecha: 'Marzo 2025',
      titulo: 'El primer ticket',
      texto: 'El restaurante abre y cobra desde el primer turno con su propio punto de venta.',
    },
    {
      fecha: 'Junio 2025',
      titulo: 'La cocina deja el papel',
      texto: 'Las comandas se perdían en la barra. Ahora cada estación ve lo suyo en una pantalla.',
    },
    {
      fecha: 'Septiembre 2025',
      titulo: 'Pedidos en línea, sin comisión',
      texto: 'Los clientes piden en la página del restaurante y la orden llega directo a la cocina.',
    },
    {
      fecha: 'Diciembre 2025',
      titulo: 'Reparto con seguimiento',
      texto: 'Nadie llama ya para preguntar por su pedido: lo ve avanzar en el mapa.',
    },
    {
      fecha: 'Marzo 2026',
      titulo: 'El club y los números',
      texto: 'Cada compra deja saldo al cliente, y el dueño lee los resultados del día en su celular.',
    },
    {
      fecha: 'Octubre 2026',
      titulo: 'Nace Tavrix',
      texto: 'El sistema que creció con el restaurante se abre a cualquier otro.',
    },
  ] satisfies Hito[],
  logros: [
    {
      titulo: `Mejor Sushi de ${CIUDAD}`,
      texto: 'El reconocimiento de los Premios Palillo de Oro 2026, en su segundo año de servicio.',
    },
    {
      titulo: 'Todo en un sistema',
      texto: 'Mostrador, mesas, teléfono, recoger y domicilio llegan a la misma caja y a la misma cocina.',
    },
    {
      titulo: 'Pedidos propios',
      texto: 'Los pedidos en línea entran por la página del restaurante, sin comisión por cada uno.',
    },
    {
      titulo: 'Cortes sin sorpresas',
      texto: 'Cada turno cierra con un corte ciego, y las diferencias se aclaran el mismo día.',
    },
  ] satisfies Logro[],
} as const

/**
 * The values are texts, since "+1 año" is no number to count with. The last label is read from
 * `CASO_EXITO` while the module loads, so this list has to stay below it.
 */
export const CIFRAS_CASO = [
  { valor: '+1 año', etiqueta: 'de servicio diario con el sistema' },
  { valor: '5', etiqueta: 'canales de venta en un solo sistema' },
  { valor: '2026', etiqueta: CASO_EXITO.premio },
] as const

/**
 * The declared type, unlike an inferred one, lets `foto` be read even though no entry gives it.
 * The founder's name is repeated in `citaAutor` and in `representante`, and a change has to reach
 * all three.
 */
export const EQUIPO_EMPRESA: readonly MiembroEquipo[] = [
  {
    nombre: 'Nilo Pelkor',
    puesto: 'Fundador',
    texto:
      'Construyó Tavrix mientras llevaba el primer restaurante, resolviendo cada día un problema del mostrador, de la cocina o del reparto.',
  },
]

/**
 * `as const` makes this a readonly list of fixed texts, so code that adds or changes an entry
 * fails the type check.
 */
export const VALORES_EMPRESA = [
  {
    titulo: 'Nacido en la cocina',
    texto: 'Cada función existe porque el primer restaurante la necesitó en un turno de verdad.',
  },
  {
    titulo: 'Simple primero',
    texto: 'Lo que un mesero nuevo no entiende en cinco minutos, se vuelve a diseñar.',
  },
  {
    titulo: 'Tus datos son tuyos',
    texto: 'Tus clientes, tus pedidos y tus números te pertenecen. Sin comisiones escondidas.',
  },
  {
    titulo: 'Cerca de ti',
    texto: 'Soporte en español, de gente que sabe cómo es un viernes por la noche.',
  },
] as const

/**
 * `actualizado` is plain text and does not move by itself when another field changes.
 */
export const DATOS_LEGALES = {
  razonSocial: 'Tavrix de Ejemplo, S.A. de C.V.',
  representante: 'Nilo Pelkor',
  domicilio: `Calle de Ejemplo 100, ${CIUDAD}, México`,
  actualizado: 'noviembre de 2026',
} as const
