/*
 * Loads a restaurant's site into an `EdicionSitio` and hands the component a `Carga` to draw:
 * loading, failed or ready. A load first empties the editor that `ultimas` keeps for the same
 * restaurant, then lets `abrirEdicion` build a new one from the stored site and the unsaved
 * copies, and only then replaces the old one. The order matters, since the site is read again and
 * has to contain the edits made so far. A second effect ties `cuidarAlSalir` to whichever editor
 * is ready.
 */
import { useEffect, useRef, useState } from 'react'
import { plantillaInicial, temaPorOmision } from '@/builder/documento/plantillaInicial.ts'
import { abrirEdicion } from '@/builder/editor/abrirEdicion.ts'
import type { EdicionSitio, SinGuardar } from '@/builder/editor/EdicionSitio.ts'
import { recuperarCopias } from '@/builder/guardado/copiaEnDisco.ts'
import { type Copia, copiasDe, cuidarAlSalir } from '@/builder/guardado/cuidarAlSalir.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { avisar } from '@/ui/avisos.tsx'

interface DatosDeEmpresa {
  readonly companyId: string
  readonly nombre: string
  readonly colores: { readonly primario?: string; readonly secundario?: string }
}

type Carga =
  | { readonly estado: 'cargando' }
  | { readonly estado: 'fallida'; readonly mensaje: string }
  | {
      readonly estado: 'lista'
      readonly edicion: EdicionSitio
      readonly contenido: ContenidoEmpresa
      readonly tomada: Copia | null
    }

/**
 * Gives the same text as the function of this name in `copiaSinGuardar.ts`; the two have to stay
 * equal to mean the same copy.
 */
const claveSinGuardar = (empresa: string) => `tavrix-${empresa}-sitio-sin-guardar`

/** Each restaurant's editor that this page has opened last. */
const ultimas = new Map<string, EdicionSitio>()

/** Opens a restaurant's site to edit it, and again when the restaurant's name or colours change. */
export function useEdicion({ companyId, nombre, colores: { primario, secundario } }: DatosDeEmpresa) {
  const [carga, setCarga] = useState<Carga>({ estado: 'cargando' })
  const [intento, setIntento] = useState(0)
  // Null until a load has succeeded. Up to then a failure is shown; later the open editor stays on
  // the screen instead.
  const abierta = useRef<EdicionSitio | null>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: every attempt loads again
  useEffect(() => {
    // The cleanup turns this off, so a load overtaken by a newer one or by an unmount leaves ref,
    // map and state as they are.
    let vigente = true
    async function cargar(): Promise<void> {
      // What was edited so far has to be there when it is read again; if it cannot be saved, it stays on the screen.
      const anterior = ultimas.get(companyId)
      if (!(await anterior?.vaciar()) && abierta.current) return
      if (!anterior) await recuperarCopias(claveSinGuardar(companyId))
      const plantilla = plantillaInicial(nombre, temaPorOmision(primario, secundario))
      const lista = await abrirEdicion(companyId, plantilla, copiasDe<SinGuardar>(claveSinGuardar(companyId)))
      if (lista.apartadas > 0) {
        avisar.nota('Otra pestaña se cerró sin guardar', {
          descripcion: 'Lo que hiciste ahí está en «Historial de versiones».',
          duracionMs: 10_000,
        })
      }
      if (!vigente) return
      abierta.current = lista.edicion
      anterior?.relevar(lista.edicion)
      ultimas.set(companyId, lista.edicion)
      setCarga({ estado: 'lista', ...lista })
    }
    cargar().catch((causa) => {
      if (vigente && !abierta.current)
        setCarga({ estado: 'fallida', mensaje: mensajeDeError(causa, 'No pudimos abrir el editor.') })
    })
    return () => {
      vigente = false
    }
  }, [companyId, nombre, primario, secundario, intento])

  const { edicion, tomada } = carga.estado === 'lista' ? carga : { edicion: null, tomada: null }
  // What `cuidarAlSalir` returns becomes the effect's cleanup, so the care for one editor ends
  // before that for the next begins.
  useEffect(
    () => (edicion ? cuidarAlSalir(claveSinGuardar(companyId), edicion, tomada) : undefined),
    [companyId, edicion, tomada],
  )

  function reintentar(): void {
    // The state alone would load nothing: the new number, say from 0 to 1, is what runs the effect
    // again.
    setCarga({ estado: 'cargando' })
    setIntento((antes) => antes + 1)
  }
  return { carga, reintentar }
}
