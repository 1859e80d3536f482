/*
 * Keeps the ready titles for four places of a site, sorted by tone. `escribirEnCasa` picks one by
 * the remainder of its `vuelta`, so the order within a list is the order in which they appear.
 */
import type { EntradasIA } from '../../_comun/BorradorIA.ts'

type Tono = NonNullable<EntradasIA['tono']>
/**
 * Each table must have a list for each tone; a new tone does not compile until all have one.
 */
type Frases = Readonly<Record<Tono, readonly string[]>>

/** Sentences that are true of any restaurant, by the voice in which it speaks. */
export const TITULOS_DE_PORTADA: Frases = {
  calido: [
    'Te esperamos con la mesa puesta',
    'Aquí siempre hay un lugar para ti',
    'Pasa, ya casi está listo',
  ],
  elegante: [
    'Una mesa para disfrutar sin prisa',
    'El gusto de comer bien',
    'Siéntate. Lo demás es cosa nuestra',
  ],
  divertido: ['¿Hambre? Llegaste al lugar correcto', 'Se te va a antojar todo', 'Ven con hambre. Mucha'],
  directo: ['Elige, pide y disfruta', 'Pide en línea, nosotros cocinamos', 'Tu próxima comida está aquí'],
}

/**
 * Sentences that begin with "Pide" or "Haz tu ped" are left out without online orders. In
 * `directo` only "Te esperamos" then remains, and without it the title would be empty.
 */
export const INVITACIONES: Frases = {
  calido: ['¿Ya se te antojó?', 'Te guardamos un lugar'],
  elegante: ['Tu mesa te espera', 'Empieza por el menú'],
  divertido: ['Tu estómago ya decidió', '¿Qué sigues haciendo aquí?'],
  directo: ['Haz tu pedido', 'Pide ahora', 'Te esperamos'],
}

export const TITULOS_DE_FAVORITOS: Frases = {
  calido: ['Los consentidos de la casa', 'Lo que nunca falta en la mesa'],
  elegante: ['La selección de la casa', 'Para empezar'],
  divertido: ['Para que se te antoje', 'Empieza por aquí'],
  directo: ['Los favoritos', 'Nuestros recomendados'],
}

/**
 * Two for each tone, so `vuelta` 0 and 2 say the same.
 */
export const TITULOS_DE_VISITA: Frases = {
  calido: ['Ven a vernos', 'Aquí te esperamos'],
  elegante: ['Visítanos', 'Dónde encontrarnos'],
  divertido: ['Date una vuelta', 'Estamos más cerca de lo que crees'],
  directo: ['Dónde estamos', 'Cómo llegar'],
}
