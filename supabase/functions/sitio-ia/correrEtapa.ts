/*
 * Claims one stage of a site draft in the database, runs it, and stores its result or its error
 * under that same claim. Stages hand their work on through the database: claiming one returns the
 * findings stored so far, and the writing stage builds on those of the analysis and the menu
 * parts. It joins the menu, names the photos, has the texts written, and then lays over them what
 * people have worded themselves. Older drafts are cleared only after the new proposal has been
 * stored.
 */
import type { CategoriaIA, ContenidoIA, SitioGenerado } from '../_comun/BorradorIA.ts'
import { comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { Rechazo } from '../_comun/servir.ts'
import { type Analisis, analizar } from './analizar.ts'
import { armarSitio, sobrePoner, textosPropios } from './armarSitio.ts'
import type { Encargo } from './Encargo.ts'
import { escribir } from './escribir.ts'
import { comoSePide, reunirHechos } from './Hechos.ts'
import { leerMenu } from './leerMenu.ts'
import { nombrarFotos } from './nombrarFotos.ts'
import { tirarBorradores } from './tirarBorradores.ts'

/**
 * Results of stages by the key that claveDe gives them, such as "analizar" or "menu:0".
 */
type Hallazgos = Readonly<Record<string, unknown>>

/** So often a stage is tried by itself before the owner is told. */
const INTENTOS = 3

/** Runs one stage of a draft's plan and writes down how it went. Does nothing when it is done or somebody is at it. */
export async function correrEtapa(encargo: Encargo, etapa: unknown, parte: unknown): Promise<void> {
  // Checked before anything is claimed, so an unknown stage is refused without leaving a claim
  // behind.
  const clave = claveDe(etapa, parte)
  const { id } = encargo.borrador
  const servicio = comoServicio()
  // Null means that this call did not get the stage. Otherwise intento names the claim, and
  // terminar sends it back with either ending.
  const tomada = await respuestaDe<{
    readonly intento: string
    readonly intentos: number
    readonly hallazgos: Hallazgos
  } | null>(servicio.rpc('sitio_ia_tomar_etapa', { p_borrador: id, p_etapa: clave }))
  if (!tomada) return
  const terminar = (resto: object) =>
    respuestaDe<boolean>(
      servicio.rpc('sitio_ia_terminar_etapa', {
        p_borrador: id,
        p_etapa: clave,
        p_intento: tomada.intento,
        ...resto,
      }),
    )
  let datos: unknown
  try {
    // With three attempts as the limit, insiste becomes true once intentos reaches 4.
    datos = await hacer({ ...encargo, insiste: tomada.intentos > INTENTOS }, clave, tomada.hallazgos)
  } catch (causa) {
    // A Rechazo carries words meant for the owner and is stored as they are. Anything else is
    // logged, and the owner gets a general sentence instead of the technical cause.
    const pasajero = !(causa instanceof Rechazo)
    if (pasajero) console.error('[sitio-ia]', clave, causa)
    const p_error = pasajero ? 'No se pudo completar este paso. Intenta de nuevo.' : causa.message
    // The error is stored before anything is thrown, so the draft keeps it even if the caller
    // never sees the answer. A false reply ends the call quietly.
    const espera = await terminar({ p_error, p_pasajero: pasajero })
    // By this status the screen knows that another try may help, and makes it by itself.
    if (espera) throw new Rechazo(p_error, { estado: 503 })
    return
  }
  // This stands outside the try: if storing the result fails, that error goes to the caller and is
  // not written down as a failure of the stage.
  await terminar({ p_datos: datos })
  // Until then the proposal before is offered, with its photos. What stays behind goes the next time.
  if (clave === 'redactar') await tirarLosDeAntes(encargo).catch(console.error)
}

/**
 * Reads the draft's state afresh, since the reply to the closing call is not looked at. Unless the
 * draft is "listo", nothing older is thrown away.
 */
async function tirarLosDeAntes({ borrador: { id, company_id } }: Encargo): Promise<void> {
  const listo = await respuestaDe<object | null>(
    comoServicio().from('sitio_ia_borradores').select('id').eq('id', id).eq('estado', 'listo').maybeSingle(),
  )
  if (listo) await tirarBorradores(company_id, id)
}

function claveDe(etapa: unknown, parte: unknown): string {
  if (etapa === 'analizar' || etapa === 'redactar') return etapa
  // Part 2 becomes "menu:2". The part must be a real number from zero up; the string "2" is
  // refused. Whether such a part exists is not checked here.
  if (etapa === 'menu' && Number.isInteger(parte) && Number(parte) >= 0) return `menu:${parte}`
  throw new Rechazo('No se reconoce la etapa')
}

function hacer(encargo: Encargo, clave: string, hallazgos: Hallazgos): Promise<unknown> {
  if (clave === 'analizar') return analizar(encargo)
  if (clave === 'redactar') return redactar(encargo, hallazgos)
  // "menu:2" leads to index 2. An index past the last part finds nothing and is read as a part
  // without files.
  const parte = encargo.borrador.etapas?.menu.partes[Number(clave.slice('menu:'.length))]
  return leerMenu(encargo, parte?.archivos ?? [])
}

async function redactar(encargo: Encargo, hallazgos: Hallazgos): Promise<SitioGenerado> {
  const partes = encargo.borrador.etapas?.menu.partes ?? []
  // Findings are taken in the order of the parts, because juntar keeps that order. A part without
  // a finding counts as empty, so the others are still used.
  const categorias = juntar(partes.flatMap((_, i) => (hallazgos[`menu:${i}`] ?? []) as CategoriaIA[]))
  const hechos = await reunirHechos(encargo, categorias)
  const visto = hallazgos.analizar as Analisis
  const { archivos, entradas } = encargo.borrador
  // What the restaurant sells, as nombrarFotos needs it to tell which file names speak of its
  // food.
  const seVende = [entradas.cocina ?? '', ...categorias.map(({ nombre }) => nombre), ...hechos.platillos]
  const analisis = {
    ...visto,
    imagenes: nombrarFotos(visto.imagenes, archivos, seVende, encargo.empresa.name),
  }
  const redaccion = await escribir(encargo, hechos, analisis)
  // Read only after the writing, so a revision saved in the meantime still counts.
  const [antes, revision] = await Promise.all([textosDeAntes(encargo), ultimaRevision(encargo)])
  const delSitio = textosPropios(encargo.textos, antes.escrito)
  // The new texts are the base, and the three sets go over them in this order. Changing the order
  // changes whose words win.
  const contenido = [
    delSitio,
    textosPropios(revision.textos, revision.vistos),
    // What somebody has written on the site since that proposal is newer.
    textosPropios(delSitio, revision.vistos),
  ].reduce(sobrePoner, redaccion.contenido)
  // An empty or missing phrase of their own gives way to the newly written one.
  const frase = frasePropia(encargo, antes, revision) || redaccion.frase
  const sitio = armarSitio(hechos, analisis, categorias, { ...redaccion, frase })
  const notas = [
    ...(partes.length > 0 && categorias.length === 0
      ? ['No pudimos leer tu menú. Sube fotos más de cerca, con buena luz, o captúralo en Menú.']
      : []),
    ...(await notaDeEntregas(encargo)),
    ...sitio.notas_para_dueno,
  ]
  // contenido comes after the spread so that the merged texts replace those armarSitio may have
  // returned.
  return { ...sitio, contenido, notas_para_dueno: notas }
}

/** The site offers what the branches are set to, whatever its texts say. */
async function notaDeEntregas(encargo: Encargo): Promise<readonly string[]> {
  // Without an answer there is nothing to compare. Any answer other than "si" counts as no.
  const { domicilio } = encargo.borrador.entradas
  if (!domicilio) return []
  const { entregan } = await comoSePide(encargo)
  if (entregan === (domicilio === 'si')) return []
  if (entregan) {
    return [
      'Dijiste que todavía no entregas a domicilio, pero tu sitio lo ofrece: apágalo en Configuración, en «Pedidos en línea».',
    ]
  }
  // Reached only when the owner said yes and the site does not deliver. One row with delivery
  // switched on is enough to tell a missing zone from a switch that is off.
  const encendidas = await respuestaDe<readonly unknown[]>(
    encargo.backend.from('business_settings').select('id').eq('delivery_enabled', true).limit(1),
  )
  return [
    encendidas.length > 0
      ? 'Dijiste que entregas a domicilio, pero falta decir hasta dónde: dibuja tu zona de reparto en Sucursales. Hasta entonces tu sitio no acepta esos pedidos, y sus textos no los ofrecen.'
      : 'Dijiste que entregas a domicilio: enciéndelo en Configuración, en «Pedidos en línea», para que tu sitio lo ofrezca.',
  ]
}

/** A category that goes on over the page is one. */
function juntar(categorias: readonly CategoriaIA[]): readonly CategoriaIA[] {
  const juntas = new Map<string, CategoriaIA>()
  for (const categoria of categorias) {
    // "Tacos" and "tacos " share a key, while "Café" and "Cafe" do not. The first spelling and the
    // first position are kept, and all categories without a name fall together.
    const clave = categoria.nombre.trim().toLowerCase()
    const platillos = [...(juntas.get(clave)?.platillos ?? []), ...categoria.platillos]
    juntas.set(clave, { nombre: juntas.get(clave)?.nombre ?? categoria.nombre, platillos })
  }
  return [...juntas.values()]
}

interface TextosDeAntes {
  readonly escrito?: ContenidoIA | null
  readonly frase?: string | null
}

/** The texts as the generator wrote them for the site that was last published. */
async function textosDeAntes({ backend, borrador }: Encargo): Promise<TextosDeAntes> {
  const anterior = await respuestaDe<TextosDeAntes | null>(
    backend
      .from('sitio_ia_borradores')
      .select('escrito:resultado->escrito, frase:resultado->marca->>tagline')
      .eq('company_id', borrador.company_id)
      .eq('estado', 'publicado')
      .order('updated_at', { ascending: false })
      .limit(1)
      .maybeSingle(),
  )
  // With nothing published yet, both fields are simply missing.
  return anterior ?? {}
}

/** By the same order as the texts. */
function frasePropia(
  { empresa }: Encargo,
  antes: TextosDeAntes,
  { frase, vista }: UltimaRevision,
): string | null | undefined {
  // A tagline equal to the one the generator wrote is nobody's own, so it counts as empty.
  const delSitio = empresa.branding?.tagline?.trim()
  const suya = delSitio === antes.frase ? '' : delSitio
  // If the site says "B" and the owner's revision began from "A", "B" wins. If it began from "B"
  // and he made it "C", "C" wins. If he left it alone, the site's own stays.
  return (suya !== vista && suya) || (frase !== vista && frase) || suya
}

interface UltimaRevision {
  readonly textos?: ContenidoIA | null
  readonly frase?: string | null
  /** What its owner began with: what was proposed, or what he has published of it. */
  readonly vistos?: ContenidoIA | null
  readonly vista?: string | null
}

/** What the owner has made of the last proposal's texts, whether he has published it or not. */
async function ultimaRevision({ backend, borrador }: Encargo): Promise<UltimaRevision> {
  // The names before the colons in the select must match these fields. A path that is missing in
  // the JSON comes back as null.
  const ultima = await respuestaDe<{
    readonly estado: string
    readonly revision: {
      readonly contenido: ContenidoIA
      readonly marca?: { readonly tagline?: string }
    } | null
    readonly propuestos: ContenidoIA | null
    readonly propuesta: string | null
    readonly publicados: ContenidoIA | null
    readonly publicada: string | null
  } | null>(
    backend
      .from('sitio_ia_borradores')
      .select(
        'estado, revision:resultado->revision, propuestos:resultado->contenido, propuesta:resultado->marca->>tagline, publicados:visto->textos, publicada:visto->marca->>tagline',
      )
      .eq('company_id', borrador.company_id)
      .not('resultado', 'is', null)
      .order('updated_at', { ascending: false })
      .limit(1)
      .maybeSingle(),
  )
  const { estado, revision, propuestos, propuesta, publicados, publicada } = ultima ?? {}
  // A published draft is compared with what was published of it, any other with what was proposed,
  // so that only later changes count as the owner's.
  const [vistos, vista] = estado === 'publicado' ? [publicados, publicada] : [propuestos, propuesta]
  // Without a starting point nobody can tell what was changed, so a revision without one is left
  // out.
  return revision && vistos
    ? { textos: revision.contenido, frase: revision.marca?.tagline, vistos, vista }
    : {}
}
