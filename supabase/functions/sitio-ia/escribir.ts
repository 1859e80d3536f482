/*
 * Has a language model write the texts of the site from the facts about the restaurant, in a fixed
 * JSON form. The house's own version is made first and serves twice: whole when no answer comes,
 * and piece by piece where an answer lacks something. The answer is treated as unknown data
 * throughout: each value is read by type, cut to length and only then put into the Redaccion.
 */
import { paisDe } from '../_comun/paises.ts'
import type { Analisis } from './analizar.ts'
import { type Encargo, preguntar } from './Encargo.ts'
import type { Hechos } from './Hechos.ts'
import { campos, listaDe, textoDe, unoDe } from './leerDe.ts'
import { escribirEnCasa } from './propio/escribirEnCasa.ts'
import {
  formaDeSeccion,
  leerSeccion,
  objetoDe,
  type Redaccion,
  TEXTOS_DE_SECCION,
  type TextosDeSecciones,
  type TipoEscrito,
} from './Redaccion.ts'

/**
 * 130 seconds, in milliseconds.
 */
const ESPERA_MS = 130_000
/**
 * Used both in the form sent out and in the check of the answer, so the two cannot drift apart.
 */
const ESTILOS = ['elegante', 'moderno', 'casual', 'urbano', 'tradicional', 'minimal'] as const

/** How a restaurant speaks to its guests. */
export const vozDe = ({
  empresa,
}: Encargo) => `Escribes en español como se habla en ${paisDe(empresa.country).name}, con la confianza con que ahí se trata a un
cliente, con la voz que pide el dueño y como la gente habla: frases cortas, sin adjetivos de folleto ni signos de admiración de
más. Usa solo lo que dicen los hechos: no inventes premios, años, cifras, ingredientes, horarios ni promociones, y no invites a
pedir en línea si "pedidosEnLinea" es false.`

/**
 * The names in quotes are keys of FORMA. Renaming one means changing it here, in the form and in
 * revisar.
 */
const instrucciones = (
  encargo: Encargo,
) => `Escribes el sitio web de un restaurante a partir de lo que contó su dueño. ${vozDe(encargo)}
Elige el estilo: "elegante" para fine dining, bistró y vinos; "moderno" para café de especialidad, fusión y comida saludable;
"casual" para lo familiar, postres y comida rápida amable; "urbano" para hamburguesas, street food y bares; "tradicional" para
cocina mexicana, fondas y mariscos; "minimal" para sushi y cafeterías sobrias. "razon" sigue a "La IA eligió este estilo:".
En "propuesta" van 3 o 4 puntos. En "preguntas", de 3 a 6 que haría un cliente y que los hechos contestan. "nosotros" cuenta
quiénes son en dos o tres párrafos. En "notas" van de 2 a 5 consejos cortos para el dueño: qué le falta a su sitio.`

const texto = { type: 'string' }
/**
 * Object.keys gives plain strings, hence the cast. The form and the reading both go through this
 * list, so a new section type reaches both.
 */
const TIPOS = Object.keys(TEXTOS_DE_SECCION) as TipoEscrito[]
const FORMA = objetoDe({
  estilo: { type: 'string', enum: ESTILOS },
  modo: { type: 'string', enum: ['claro', 'oscuro'] },
  razon: texto,
  frase: texto,
  secciones: objetoDe(Object.fromEntries(TIPOS.map((tipo) => [tipo, formaDeSeccion(tipo)]))),
  nosotros: objetoDe({ titulo: texto, subtitulo: texto, texto }),
  preguntas: { type: 'array', items: objetoDe({ pregunta: texto, respuesta: texto }) },
  google: objetoDe({ titulo: texto, descripcion: texto }),
  notas: { type: 'array', items: texto },
})

/** All texts of a site. */
export async function escribir(encargo: Encargo, hechos: Hechos, { estilo }: Analisis): Promise<Redaccion> {
  const deCasa = escribirEnCasa(hechos)
  const escrito = await preguntar(encargo, {
    instrucciones: instrucciones(encargo),
    texto: JSON.stringify({ ...hechos, marca: estilo }),
    forma: FORMA,
    esperaMs: ESPERA_MS,
  })
  // An empty answer is no error: the site then gets the house's texts in full.
  return escrito ? revisar(escrito, deCasa) : deCasa
}

/** What was written, with the house's own words where something is missing. */
function revisar(escrito: unknown, deCasa: Redaccion): Redaccion {
  const { estilo, modo, razon, frase, secciones, nosotros, preguntas, google, notas } = campos(escrito)
  // Each section is read against its house version, and one that is missing from the answer is
  // still passed to leerSeccion.
  const leidas = Object.fromEntries(
    TIPOS.map((tipo) => [tipo, leerSeccion(tipo, campos(secciones)[tipo], deCasa.secciones[tipo])]),
  ) as unknown as TextosDeSecciones
  const { about, seo, faq } = deCasa.contenido
  // A question without an answer, or the reverse, is dropped whole.
  const dudas = listaDe(preguntas).flatMap((duda) => {
    const [q, a] = [textoDe(campos(duda).pregunta, 200), textoDe(campos(duda).respuesta, 1000)]
    return q && a ? [{ q, a }] : []
  })
  const { kicker, titulo, subtitulo } = leidas.hero
  // textoDe gives an empty string for anything unusable, hence "||", while unoDe gives null, hence
  // "??". Questions fall back to the house's only if none is left, so one good question replaces
  // them all. Notes have no such fallback and may end up empty; at most eight are kept.
  return {
    estilo: unoDe(estilo, ESTILOS) ?? deCasa.estilo,
    modo: unoDe(modo, ['claro', 'oscuro']) ?? deCasa.modo,
    razon: textoDe(razon, 300) || deCasa.razon,
    frase: textoDe(frase, 160) || deCasa.frase,
    secciones: leidas,
    contenido: {
      hero: { kicker: String(kicker), title: String(titulo), subtitle: String(subtitulo) },
      about: {
        title: textoDe(campos(nosotros).titulo, 80) || about.title,
        subtitle: textoDe(campos(nosotros).subtitulo, 160) || about.subtitle,
        body: textoDe(campos(nosotros).texto, 3000) || about.body,
      },
      faq: dudas.length > 0 ? dudas.slice(0, 10) : faq,
      seo: {
        title: textoDe(campos(google).titulo, 60) || seo.title,
        description: textoDe(campos(google).descripcion, 155) || seo.description,
      },
    },
    notas: listaDe(notas)
      .map((nota) => textoDe(nota, 300))
      .filter(Boolean)
      .slice(0, 8),
  }
}
