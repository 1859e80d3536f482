/*
 * Builds the questions and answers once, when the module loads, and holds the offline-selling copy
 * that a separate section shows as well. Some answers are template strings filled at that moment
 * with the root domain or the support contacts, so a later change in what those functions return
 * doesn't reach them. A keyed object is then flattened into the exported list.
 */
import { datosSoporte } from '@/core/dominio/datosSoporte.ts'
import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'

interface Pregunta {
  readonly pregunta: string
  readonly respuesta: string
}

/**
 * Shared by two places: the offline section shows both parts, while the first answer below appends
 * only `limites`. It has to be declared before the questions, because their templates read it as
 * soon as the module runs.
 */
export const VENTA_SIN_INTERNET = {
  puede: [
    'Tomar órdenes en el mostrador y en las mesas, y agregar rondas',
    'Cobrar en efectivo, con terminal bancaria o por transferencia',
    'Abrir la caja y registrar retiros',
    'Imprimir tickets y comandas en la app Tavrix Caja para Windows',
    'Al volver la conexión, todo se sube solo',
  ],
  limites:
    'La caja funciona hasta 18 horas sin conexión, contadas desde la última vez que hubo internet. Mientras tanto no ves los pedidos de tu sitio: se pausan solos si tu cocina imprime comandas; si no, páusalos desde tu celular. El corte de caja y los cambios al menú esperan a que vuelva la conexión.',
} as const

/**
 * The support answer uses `&&` inside its template: a filled `whatsapp` adds the extra words and
 * an empty string adds nothing, but `undefined` would be printed as a word.
 */
const soporte = datosSoporte()

/**
 * `satisfies` checks that each entry has both strings while keeping the exact keys in the type.
 * `Object.values` follows the order in which these keys are written, so moving an entry moves its
 * question on the page.
 */
const PREGUNTAS_PLATAFORMA = {
  sinInternet: {
    pregunta: '¿Funciona sin internet?',
    respuesta: `Sí, la caja sigue cobrando. En la app Tavrix Caja y en el navegador puedes tomar órdenes, agregar rondas y cobrar en efectivo, con terminal bancaria o por transferencia; la app de Windows también imprime tickets y comandas. Todo se guarda en el equipo y se sube cuando vuelve el internet. ${VENTA_SIN_INTERNET.limites}`,
  },
  equipo: {
    pregunta: '¿Qué equipo necesito?',
    respuesta:
      'Una computadora, tableta o celular con navegador e internet. Para la caja te conviene la app Tavrix Caja, que imprime tickets y comandas en tu impresora térmica sin instalar nada más; si cobras desde el navegador, instala además un programa de impresión en la computadora de la caja. Tus meseros y tus repartidores usan su celular.',
  },
  cambio: {
    pregunta: '¿Es difícil cambiarme de sistema?',
    respuesta:
      'No. Subes una foto o el PDF de tu menú y la inteligencia artificial propone los platillos con sus categorías y precios, para que los revises antes de guardar. También puedes subir un archivo CSV o escribirlos a mano.',
  },
  sucursales: {
    pregunta: '¿Sirve si tengo varias sucursales?',
    respuesta:
      'Sí, está hecho para cadenas. Cada sucursal tiene su caja, su menú disponible, su horario y su personal, y tú las ves todas juntas o cada una por separado.',
  },
  dominio: {
    pregunta: '¿Puedo usar mi propio dominio?',
    respuesta: `Sí. Desde el primer día tu restaurante tiene su dirección en ${dominioRaiz()}, y puedes conectar tu propio dominio cuando quieras.`,
  },
  seguridad: {
    pregunta: '¿Mis datos están seguros?',
    respuesta:
      'Cada restaurante está aislado de los demás en la base de datos: nadie más ve tus ventas, tus clientes ni tus recetas. Cada persona de tu equipo ve solo lo que necesitan su rol y su sucursal, y las claves de pagos y de correo se guardan cifradas.',
  },
  soporte: {
    pregunta: '¿Cómo es el soporte?',
    respuesta: `Escríbenos a ${soporte.email}${soporte.whatsapp && ' o por WhatsApp'} y te ayudamos en español.`,
  },
} satisfies Record<string, Pregunta>

/** As the home page lists them. */
export const PREGUNTAS_INICIO: readonly Pregunta[] = Object.values(PREGUNTAS_PLATAFORMA)
