/*
 * Loads the editing session of a restaurant and, once it is there, lays out the whole editor
 * around it. The design, its steps back and the state of saving live in the `EdicionSitio`; this
 * component subscribes to it and keeps only what concerns the view: the selected section, the part
 * in front and the device. Changes go from the panels into the session and come back as a new
 * state, which renders everything again. Closing goes through the session as well, so that waiting
 * changes are sent before the window goes away.
 */
import { useCallback, useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react'
import { conSeccionVisible } from '@/builder/documento/listaSecciones.ts'
import { BarraEditor } from '@/builder/editor/BarraEditor.tsx'
import { DialogoConflicto } from '@/builder/editor/DialogoConflicto.tsx'
import type { EdicionSitio } from '@/builder/editor/EdicionSitio.ts'
import { MarcoPantallaCompleta } from '@/builder/editor/MarcoPantallaCompleta.tsx'
import { PartesEditor } from '@/builder/editor/PartesEditor.tsx'
import type { Dispositivo } from '@/builder/editor/SelectorDispositivo.tsx'
import { useEdicion } from '@/builder/editor/useEdicion.ts'
import { useTeclasDeshacer } from '@/builder/editor/useTeclasDeshacer.ts'
import { useHaySubidas } from '@/builder/subidas/useSubidaEnCurso.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import type { TipoSeccion } from '@/core/tema/tiposSeccion.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'
import { useMovil } from '@/ui/useMovil.ts'
import { usePreguntarAlRecargar } from '@/ui/usePreguntarAlRecargar.ts'
import { useTarea } from '@/ui/useTarea.ts'

interface EditorVisualProps {
  readonly companyId: string
  /** The restaurant's name, for the texts of new sections. */
  readonly nombre: string
  /** The restaurant's own colours, which its first page takes. */
  readonly colores: { readonly primario?: string; readonly secundario?: string }
  readonly urlSitio?: string
  /** A section that somebody has missed on the site: it is shown, added if need be, and opened. */
  readonly buscada: TipoSeccion | null
  /**
   * Called directly while loading or after a failure; an open editor first tries to store what
   * waits.
   */
  readonly onCerrar: () => void
  readonly onPublicado?: () => void
}

/** The editor of a restaurant's site, over the whole window. */
export default function EditorVisual(props: EditorVisualProps) {
  const { carga, reintentar } = useEdicion(props)
  switch (carga.estado) {
    case 'cargando':
      return (
        <MarcoPantallaCompleta onCerrar={props.onCerrar}>
          <Cargando />
        </MarcoPantallaCompleta>
      )
    case 'fallida':
      return (
        <MarcoPantallaCompleta onCerrar={props.onCerrar}>
          <EstadoFallido titulo={carga.mensaje} texto={null} onReintentar={reintentar} />
        </MarcoPantallaCompleta>
      )
    case 'lista':
      // Mounted only with a session at hand, so the hooks below need no case for a missing one.
      return <EditorAbierto {...props} edicion={carga.edicion} contenido={carga.contenido} />
  }
}

interface EditorAbiertoProps extends EditorVisualProps {
  readonly edicion: EdicionSitio
  readonly contenido: ContenidoEmpresa
}

function EditorAbierto({ edicion, contenido, ...empresa }: EditorAbiertoProps) {
  // Both functions are fields bound to the session and keep their identity. `leer` returns the
  // same object until something changes, without which React would render without end.
  const estado = useSyncExternalStore(edicion.suscribir, edicion.leer)
  // May name a section that an undo has removed meanwhile; `PartesEditor` copes with that.
  const [seleccion, setSeleccion] = useState<string | null>(null)
  const [parte, setParte] = useState('vista')
  // What was picked is kept while a phone's width overrides it, and applies again when the window
  // grows.
  const [elegido, setDispositivo] = useState<Dispositivo>('escritorio')
  // A phone has no room for the choice, and a computer's page could not be read on it.
  const dispositivo = useMovil() ? 'celular' : elegido
  // Anything but `listo` counts, a failed write too: its changes exist only on this side.
  usePreguntarAlRecargar(useHaySubidas() || estado.guardado !== 'listo')
  // Only a passing failure is tried again by itself. After `cambiado` the person has to choose
  // first, and a refusal is not repeated here.
  useReintento(estado.guardado === 'error' && estado.fallo === 'pasajero', edicion.vaciar)
  useTeclasDeshacer(() => window, edicion.deshacer, edicion.rehacer)

  // Selecting also brings the panel to the front, which matters where one part is seen at a time.
  // Clearing the selection leaves the part as it is.
  const elegir = useCallback((id: string | null) => {
    setSeleccion(id)
    if (id) setParte('editar')
  }, [])

  const abrirBuscada = useEffectEvent(() => {
    const { buscada, nombre } = empresa
    if (!buscada) return
    // The change has run when `cambiar` returns, so `leer` on the next line already finds the
    // section. `estado` would still be the one from the last render.
    edicion.cambiar((sitio) => conSeccionVisible(sitio, buscada, nombre))
    const { secciones } = edicion.leer().historial.presente
    // A section without `visible` counts as shown; only an explicit `false` hides it.
    elegir(secciones.find(({ tipo, visible }) => tipo === buscada && visible !== false)?.id ?? null)
  })
  // Once per opening: an effect that followed the props could add the section again after the
  // person had removed it.
  useEffect(() => abrirBuscada(), [])

  const [cerrando, cerrar] = useTarea(async () => {
    if (estado.guardado === 'listo') return empresa.onCerrar()
    // The reason for a failure is read with `leer` afterwards, because `estado` in this closure
    // dates from before the wait.
    const guardado = await edicion.vaciar()
    // Somebody who has to choose between two designs is being asked already.
    if (!guardado && edicion.leer().fallo === 'cambiado') return
    if (!guardado) {
      avisar.alerta('No pudimos guardar tus últimos cambios', {
        descripcion: 'Quedan en este equipo, y se guardan cuando abras aquí el editor otra vez.',
      })
    }
    // Reached after a success and after the warning alike: a failed save does not hold anybody in
    // the editor, an open conflict does.
    empresa.onCerrar()
  })

  return (
    <MarcoPantallaCompleta
      onCerrar={cerrar}
      cerrando={cerrando}
      barra={
        <BarraEditor
          edicion={edicion}
          estado={estado}
          companyId={empresa.companyId}
          urlSitio={empresa.urlSitio}
          dispositivo={dispositivo}
          onDispositivo={setDispositivo}
          onElegir={elegir}
          onPublicado={empresa.onPublicado}
        />
      }
    >
      <PartesEditor
        sitio={estado.historial.presente}
        contenido={contenido}
        edicion={edicion}
        companyId={empresa.companyId}
        nombre={empresa.nombre}
        dispositivo={dispositivo}
        seleccion={seleccion}
        onElegir={elegir}
        parte={parte}
        onParte={setParte}
      />
      <DialogoConflicto edicion={edicion} abierto={estado.fallo === 'cambiado'} />
    </MarcoPantallaCompleta>
  )
}
