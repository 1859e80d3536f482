/*
 * Explains a restaurant's recent sales in a few Spanish sentences. The days sent by the client are
 * checked and cut down by leerDias, and narrarVentas makes a text from them by plain arithmetic.
 * If a language model is available it is asked to tell the same days, and its text replaces the
 * computed one only when usable. The computed text is therefore made first and stands ready for
 * any failure of the model.
 */
import { comoQuienLlama } from '../_comun/backend.ts'
import { paisDe } from '../_comun/paises.ts'
import { hayIA, preguntarIA } from '../_comun/preguntarIA.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, servir } from '../_comun/servir.ts'
import { leerDias } from './leerDias.ts'
import { narrarVentas } from './narrarVentas.ts'

/**
 * The letters explained here are the keys of the rows that leerDias builds and that are sent as
 * JSON; renaming one there means changing it here too.
 */
const instrucciones = (
  pais: string,
) => `Explicas a la dueña de un restaurante en ${pais} por qué vendió como vendió.
Recibes un renglón por día: d fecha, v venta neta, n pedidos, promo si hubo descuentos, pay si fue quincena, flaca si fueron
los días antes de la quincena, wknd si fue fin de semana, hol el día festivo, rain la lluvia en mm, tmax la temperatura máxima.
Escribe de dos a cuatro frases cortas en español, de tú, sin saludo ni lista. Di qué movió las ventas y termina con una cosa
que pueda hacer. Usa solo lo que dicen los datos, en porcentajes y no en dinero. Si no alcanzan, deja el texto vacío.`

/**
 * The answer's schema: one text and nothing else. An empty text is allowed, as the instructions
 * ask for one when the data do not suffice.
 */
const FORMA = {
  type: 'object',
  properties: { narrativa: { type: 'string' } },
  required: ['narrativa'],
  additionalProperties: false,
}
const LARGO_MAXIMO = 2_000

// Tells in words why the days sold as they did.
servir(async (peticion) => {
  const { periodo, days } = await leerCuerpo(peticion)
  const backend = comoQuienLlama(peticion)
  // The company is taken from the database's answer to the caller's own session, not from the
  // body, and the model is asked in its name.
  const empresa = await respuestaDe<string>(backend.rpc('ia_permitir'))
  const { timezone, country } = await respuestaDe<{ readonly timezone: string; readonly country: string }>(
    backend.from('companies').select('timezone, country').eq('id', empresa).single(),
  )
  // Sweden writes dates as the days are named. Today is not over yet, and would pass for a bad day.
  const hoy = new Intl.DateTimeFormat('sv-SE', { timeZone: timezone }).format()
  // Both dates are text in year-month-day order, so comparing them as text compares them in time:
  // '2025-03-09' comes before '2025-03-10'.
  const dias = leerDias(days).filter(({ d }) => d < hoy)
  const propia = narrarVentas(dias)
  // An empty text means too few days or no sales, so the model is not asked either.
  if (!hayIA() || !propia) return { narrative: propia }
  try {
    const texto = JSON.stringify({ periodo: String(periodo).slice(0, 60), dias })
    const dicho = await preguntarIA({
      empresa,
      instrucciones: instrucciones(paisDe(country).name),
      texto,
      forma: FORMA,
    })
    // Object() turns null or undefined into an empty object, so that taking the field out cannot
    // throw.
    const { narrativa } = Object(dicho) as { readonly narrativa?: unknown }
    if (typeof narrativa === 'string' && narrativa.trim()) {
      return { narrative: narrativa.trim().slice(0, LARGO_MAXIMO) }
    }
  } catch (causa) {
    // The same figures make a text of our own, which is worth more than an apology.
    console.error('[sales-insight]', causa)
  }
  return { narrative: propia }
})
