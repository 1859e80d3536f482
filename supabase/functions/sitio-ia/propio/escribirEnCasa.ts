/*
 * Puts together a site's draft from ready Spanish sentences and the owner's answers, without
 * asking any model. The look comes first, then the texts of the sections, and last the page
 * content, which takes its opening and its story from those sections, so that order must stay.
 * Nothing is remembered between calls: the same answers and the same `vuelta` give the same draft.
 * The small helpers at the end fit what the owner wrote into a sentence, minding capitals, final
 * periods and Spanish conjunctions.
 */
import type { ContenidoIA } from '../../_comun/BorradorIA.ts'
import type { Hechos } from '../Hechos.ts'
import type { Redaccion, TextosDeSecciones } from '../Redaccion.ts'
import { estiloPara } from './estiloPara.ts'
import { INVITACIONES, TITULOS_DE_FAVORITOS, TITULOS_DE_PORTADA, TITULOS_DE_VISITA } from './frases.ts'

/**
 * Feminine, because they follow "una voz" in the reason given for the look.
 */
const NOMBRES_DE_TONO = { calido: 'cálida', elegante: 'elegante', divertido: 'divertida', directo: 'directa' }

/**
 * A site's texts out of what the owner has answered and what stands on the menu, without anybody who writes. Another
 * `vuelta` says the same in other words.
 */
export function escribirEnCasa(hechos: Hechos, vuelta = 0): Redaccion {
  const { nombre, tono = 'calido', cocina = '' } = hechos
  const { estilo, modo } = estiloPara(hechos)
  // Made once and used three times below, so that `frase`, the sections and the content show the
  // same title in the same `vuelta`.
  const secciones = seccionesDe(hechos, vuelta)
  return {
    estilo,
    modo,
    razon: cocina
      ? `va con ${enFrase(cocina)} y con una voz ${NOMBRES_DE_TONO[tono]}.`
      : 'es limpio y deja que se vean tus fotos.',
    frase: String(secciones.hero.titulo),
    secciones,
    contenido: contenidoDe(hechos, secciones),
    notas: [
      ...(hechos.especial
        ? []
        : ['Cuenta qué te hace especial: con eso la sección de tu historia deja de ser genérica.']),
      `Lee los textos en voz alta: si no suenan a ${nombre}, cámbialos.`,
      'Marca tus mejores platillos como destacados en Menú: son los primeros que se ven en tu sitio.',
      'Revisa que la dirección y el horario de tus sucursales estén al día: tu sitio los toma de ahí.',
    ],
  }
}

/**
 * `vuelta` chooses in two ways: titles with two wordings go by odd and even, lists by the
 * remainder of their length. It must be a whole number from 0 up, since a negative one would point
 * before the start of a list and leave a title empty.
 */
function seccionesDe(hechos: Hechos, vuelta: number): TextosDeSecciones {
  const { nombre, ciudad, cocina = '', especial = '', publico = '', tono = 'calido', platillos } = hechos
  // Without a second text the clause disappears: the story then ends in "Ven a conocernos."
  const siSePide = (dicho: string, otro = '') => (hechos.pedidosEnLinea ? dicho : otro)
  const una = (frases: Readonly<Record<typeof tono, readonly string[]>>) => {
    // Filtered before the remainder is taken, so that `vuelta` runs over the sentences that are
    // left. Only the beginning of a sentence is looked at.
    const ciertas = frases[tono].filter(
      (frase) => hechos.pedidosEnLinea || !/^(?:pide|haz tu ped)/i.test(frase),
    )
    // With online orders, `directo` has three invitations, and `vuelta` 4 gives 4 % 3 = 1, "Pide
    // ahora". Were no sentence left, the remainder would be NaN and the title empty.
    return ciertas[vuelta % ciertas.length] ?? ''
  }
  // The kitchen comes first, then up to three dishes. `||` matters here: a menu without dishes
  // gives an empty text, which `??` would let through.
  const comida = cocina ? enMayuscula(cocina) : enLista(platillos.slice(0, 3), 'y') || 'Comida hecha aquí'
  const entrega = comoSeEntrega(hechos)
  // The window moves on by one dish with each `vuelta` and returns after three. With three dishes,
  // `vuelta` 2 leaves a single one, and the first item then sends people to the menu instead of
  // listing.
  const probar = platillos.slice(vuelta % 3, (vuelta % 3) + 3)
  // Beyond 24 letters the name gives way to the city in the kicker and to general words in the
  // story's title. Without a city the kicker still shows it, cut to 60.
  const esLargo = nombre.length > 24
  return {
    hero: {
      // The name stands right above it: a long one would take two lines here.
      kicker: (ciudad && (esLargo ? ciudad : `${nombre} · ${ciudad}`)) || nombre.slice(0, 60),
      titulo: una(TITULOS_DE_PORTADA),
      subtitulo: `${sinPunto(comida)}, para ${entrega}.`,
    },
    propuesta: {
      titulo: vuelta % 2 ? `Por qué ${nombre}` : 'Lo que nos distingue',
      items: [
        {
          icono: 'ChefHat',
          titulo: cocina && cocina.length <= 40 ? enMayuscula(sinPunto(cocina)) : 'Nuestra cocina',
          texto:
            probar.length > 1
              ? `Empieza por ${enLista(probar, 'o')}.`
              : 'Mira el menú y elige lo que se te antoje.',
        },
        hechos.domicilio === 'si'
          ? {
              icono: 'Bike',
              titulo: 'Te lo llevamos',
              texto: 'Pide desde este sitio y recíbelo en tu puerta.',
            }
          : hechos.paraRecoger
            ? {
                icono: 'Clock',
                titulo: 'Sin hacer fila',
                texto: 'Pide desde este sitio y pasa cuando esté listo.',
              }
            : {
                icono: 'MapPin',
                titulo: 'Ven a vernos',
                texto: 'En este sitio te decimos cómo llegar.',
              },
        publico
          ? {
              icono: 'Users',
              titulo: 'Aquí hay lugar para ti',
              texto: `Un buen lugar para ${enFrase(publico)}.`,
            }
          : { icono: 'Smile', titulo: 'A tu manera', texto: 'Solo, en pareja o con toda la familia.' },
      ],
    },
    destacados: {
      titulo: una(TITULOS_DE_FAVORITOS),
      subtitulo: siSePide('Elige el tuyo y pídelo desde aquí.', 'Ven a probar el tuyo.'),
    },
    historia: {
      titulo: especial
        ? vuelta % 2 || esLargo
          ? 'Lo que nos hace especiales'
          : `Así es ${nombre}`
        : `Conoce ${esLargo ? 'nuestra casa' : nombre}`,
      texto: especial
        ? `${sinPunto(enMayuscula(especial))}.`
        : `${sinPunto(comida)}${ciudad ? ` en ${ciudad}` : ''}.\n\nVen a conocernos${siSePide(', o pide desde aquí')}.`,
    },
    galeria: { titulo: vuelta % 2 ? 'Para que se te antoje' : 'Así se vive' },
    menu_preview: {
      titulo: vuelta % 2 ? 'Qué hay de comer' : 'Nuestro menú',
      subtitulo: siSePide('Elige y pide en línea.', 'Mira qué se te antoja.'),
    },
    faq: { titulo: vuelta % 2 ? 'Lo que nos preguntan' : '¿Tienes dudas?' },
    ubicacion: { titulo: una(TITULOS_DE_VISITA), texto: 'Aquí nos encuentras.' },
    cta_final: {
      titulo: una(INVITACIONES),
      texto:
        hechos.domicilio === 'si'
          ? 'Pide en línea y te lo llevamos, o ven a comerlo recién hecho.'
          : hechos.paraRecoger
            ? 'Pide en línea y pasa por tu orden, o ven a sentarte con nosotros.'
            : 'Ven a sentarte con nosotros.',
    },
  }
}

/**
 * `Required` makes this function fill every part of the content. The questions may still be an
 * empty list, when there are neither online orders nor a kitchen.
 */
function contenidoDe(hechos: Hechos, { hero, historia }: TextosDeSecciones): Required<ContenidoIA> {
  const { nombre, ciudad, cocina = '' } = hechos
  // The space in front belongs to it, so that nothing is left behind when there is no city.
  const lugar = ciudad ? ` en ${ciudad}` : ''
  // `String` would turn an absent field into the word "undefined"; `seccionesDe` sets all three.
  const [kicker, title, subtitle] = [hero.kicker, hero.titulo, hero.subtitulo].map(String)
  // Used whole up to 60 characters: "Lumbre | Tacos al pastor en Puebla" has 34 and stays. A
  // longer one is not cut but replaced by the name alone.
  const titulo = cocina ? `${nombre} | ${enMayuscula(cocina)}${lugar}` : `${nombre}${lugar}`
  return {
    hero: { kicker, title, subtitle },
    about: {
      title: `Sobre ${nombre}`.slice(0, 80),
      subtitle: subtitle?.slice(0, 160),
      body: String(historia.texto),
    },
    // Whether orders are brought the site answers by itself, as it is on that day.
    faq: [
      ...(hechos.pedidosEnLinea
        ? [
            {
              q: '¿Puedo pedir en línea?',
              a: 'Sí. Elige tus platillos en el menú de este sitio y sigue tu pedido desde el teléfono.',
            },
          ]
        : []),
      ...(cocina ? [{ q: '¿Qué tipo de comida tienen?', a: `${sinPunto(enMayuscula(cocina))}.` }] : []),
    ],
    seo: {
      title: titulo.length <= 60 ? titulo : nombre.slice(0, 60),
      description: enPalabras(`${nombre}${lugar}: ${subtitle}`, 155),
    },
  }
}

/**
 * Follows "para" in the subtitle, hence the infinitives. Any answer but 'si' leaves delivery out.
 */
const comoSeEntrega = ({ domicilio }: Hechos) =>
  domicilio === 'si' ? 'disfrutar aquí, llevar o recibir en casa' : 'disfrutar aquí o llevar'

const enMayuscula = (texto: string) => texto.charAt(0).toUpperCase() + texto.slice(1)
/**
 * For the middle of a sentence: "Tacos al pastor." becomes "tacos al pastor".
 */
const enFrase = (texto: string) => sinPunto(texto.charAt(0).toLowerCase() + texto.slice(1))
/**
 * Callers add their own period; without this, "Tacos... " would end in several. Other marks stay.
 */
const sinPunto = (texto: string) => texto.replace(/[.\s]+$/, '')

/**
 * One thing comes back as it is, and an empty list as an empty text, on which `comida` relies.
 */
const enLista = (cosas: readonly string[], union: 'y' | 'o') =>
  cosas.length > 1
    ? `${cosas.slice(0, -1).join(', ')} ${unionAnte(cosas.at(-1) ?? '', union)} ${cosas.at(-1)}`
    : cosas.join()

/** "Pan e higos", "siete u ocho". */
function unionAnte(palabra: string, union: 'y' | 'o'): string {
  // "higos" takes "e", but "hielo" keeps "y", because there a vowel follows the i.
  if (union === 'y') return /^h?i(?![aeou])/i.test(palabra) ? 'e' : 'y'
  return /^h?o/i.test(palabra) ? 'u' : 'o'
}

/** Cut between two words. */
function enPalabras(texto: string, largo: number): string {
  // One place is kept for the ellipsis, and the last word goes even if it fitted. "Tacos al
  // pastor" at 12 is cut to "Tacos al pa" and becomes "Tacos al…". A single long word has no space
  // to cut at and is simply shortened.
  return texto.length <= largo ? texto : `${texto.slice(0, largo - 1).replace(/\s+\S*$/, '')}…`
}
