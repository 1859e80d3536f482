import type { SeccionIA, SitioGenerado } from '../_comun/BorradorIA.ts'
import { comoServicio } from '../_comun/backend.ts'
import { preguntarIA } from '../_comun/preguntarIA.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { Rechazo } from '../_comun/servir.ts'
import type { Encargo } from './Encargo.ts'
import { vozDe } from './escribir.ts'
import { type Hechos, reunirHechos } from './Hechos.ts'
import { textoDe } from './leerDe.ts'
import { escribirEnCasa } from './propio/escribirEnCasa.ts'
import { esTipoEscrito, formaDeSeccion, leerSeccion, objetoDe, type TipoEscrito } from './Redaccion.ts'

interface SeccionNueva {
  readonly seccion: SeccionIA
  readonly nota: string
}

const ESPERA_MS = 60_000
const VUELTAS = 6

const instrucciones = (
  encargo: Encargo,
) => `Vuelves a escribir una sección del sitio web de un restaurante, distinta de como está y como lo pide el dueño en
"pedido". ${vozDe(encargo)} En "nota" dile en una frase corta qué cambiaste, o qué no pudiste hacer.`

interface Resultado extends SitioGenerado {
  /** As the owner has it now. */
  readonly revision?: { readonly secciones?: readonly SeccionIA[] }
}

/** Writes one section of a finished draft anew. Photos and buttons stay as they are. */
export async function regenerarSeccion(
  encargo: Encargo,
  id: unknown,
  pedido: unknown,
): Promise<SeccionNueva> {
  const { backend, borrador } = encargo
  const guardado = await respuestaDe<{ readonly resultado: Resultado | null }>(
    backend.from('sitio_ia_borradores').select('resultado').eq('id', borrador.id).single(),
  )
  const { resultado } = guardado
  const seccion = (resultado?.revision?.secciones ?? resultado?.secciones)?.find((una) => una.id === id)
  if (!resultado || !seccion) throw new Rechazo('Esa sección ya no está en tu sitio.', { estado: 404 })
  if (!esTipoEscrito(seccion.tipo)) throw new Rechazo('Esta sección es tuya: edítala a mano.')

  const servicio = comoServicio()
  const uso = await respuestaDe<string>(servicio.rpc('sitio_ia_apartar_seccion', { p_borrador: borrador.id }))
  try {
    const hechos = await reunirHechos(encargo, resultado.menu.categorias)
    return await escribirSeccion(encargo, hechos, seccion, seccion.tipo, textoDe(pedido, 400))
  } catch (causa) {
    await respuestaDe(servicio.rpc('sitio_ia_devolver_seccion', { p_uso: uso }))
    throw causa
  }
}

async function escribirSeccion(
  encargo: Encargo,
  hechos: Hechos,
  seccion: SeccionIA,
  tipo: TipoEscrito,
  pedido: string,
): Promise<SeccionNueva> {
  const con = (datos: Readonly<Record<string, unknown>>) => ({
    ...seccion,
    datos: { ...seccion.datos, ...datos },
  })
  const escrito = await preguntarIA({
    empresa: encargo.borrador.company_id,
    instrucciones: instrucciones(encargo),
    texto: JSON.stringify({ hechos, tipo, seccion: seccion.datos, pedido }),
    forma: objetoDe({ seccion: formaDeSeccion(tipo), nota: { type: 'string' } }),
    esperaMs: ESPERA_MS,
  })
  if (escrito) {
    const { seccion: nueva, nota } = Object(escrito)
    return { seccion: con(leerSeccion(tipo, nueva, seccion.datos)), nota: textoDe(nota, 200) }
  }
  const vueltas = Array.from(
    { length: VUELTAS },
    (_, vuelta) => escribirEnCasa(hechos, vuelta).secciones[tipo],
  )
  const actual = vueltas.findIndex(({ titulo }) => titulo === seccion.datos.titulo)
  return {
    seccion: con(vueltas[(actual + 1) % VUELTAS] ?? {}),
    nota: pedido ? 'Cambiamos el texto, pero aquí nadie puede leer lo que pediste: ajústalo a mano.' : '',
  }
}
