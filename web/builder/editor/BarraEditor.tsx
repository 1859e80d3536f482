/*
 * Holds the editor's site-wide controls and turns each into a call on edicion, whose current state
 * arrives as estado. Publishing validates first, then asks, then publishes; discarding asks first,
 * and restoring is started from the history dialog. The component itself keeps only what is on
 * screen: whether publishing runs, the problems found and whether the history is open. Discarding
 * and restoring replace the design being edited, so both clear the chosen section afterwards.
 */
import { Ellipsis, ExternalLink, History, Redo2, Undo2, X } from 'lucide-react'
import { useState } from 'react'
import { mismoSitio } from '@/builder/documento/normalizarSitio.ts'
import { type ProblemaSitio, validarSitio } from '@/builder/documento/validarSitio.ts'
import { DialogoHistorial } from '@/builder/editor/DialogoHistorial.tsx'
import { DialogoProblemas } from '@/builder/editor/DialogoProblemas.tsx'
import type { EdicionSitio, EstadoEdicion } from '@/builder/editor/EdicionSitio.ts'
import { InsigniaGuardado } from '@/builder/editor/InsigniaGuardado.tsx'
import { type Dispositivo, SelectorDispositivo } from '@/builder/editor/SelectorDispositivo.tsx'
import type { VersionSitio } from '@/builder/guardado/listarVersiones.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { Menu, MenuContenido, MenuDisparador, MenuItem, MenuSeparador } from '@/ui/Menu.tsx'

interface BarraEditorProps {
  /**
   * deshacer, rehacer and the like are handed over as bare handlers, so those two must work
   * without being called on the object.
   */
  readonly edicion: EdicionSitio
  readonly estado: EstadoEdicion
  readonly companyId: string
  readonly urlSitio?: string
  readonly dispositivo: Dispositivo
  readonly onDispositivo: (dispositivo: Dispositivo) => void
  /**
   * Null clears the selection; an id comes from a problem the person taps.
   */
  readonly onElegir: (seccionId: string | null) => void
  readonly onPublicado?: () => void
}

/** What concerns the whole site: whether it is kept, steps back, earlier versions, publishing. */
export function BarraEditor({
  edicion,
  estado,
  companyId,
  urlSitio,
  dispositivo,
  onDispositivo,
  onElegir,
  onPublicado,
}: BarraEditorProps) {
  const { historial, publicado, hayBorrador, guardado } = estado
  const [publicando, setPublicando] = useState(false)
  // A list with entries is what opens the problems dialog, and emptying it is what closes it.
  const [problemas, setProblemas] = useState<readonly ProblemaSitio[]>([])
  // The dialog is mounted only while this is true, so each opening loads the versions anew.
  const [conVersiones, setConVersiones] = useState(false)
  const sinPublicar = !mismoSitio(historial.presente, publicado)
  // A site that was never published has publicado as null; the check keeps its button enabled
  // whatever the comparison answers.
  const yaPublicado = publicado !== null && !sinPublicar

  async function publicar(): Promise<void> {
    // The result is stored even when empty, which clears problems left from an earlier try. With
    // two problems found, the dialog opens with both and neither the question nor the publishing
    // follows.
    const hallados = validarSitio(historial.presente)
    setProblemas(hallados)
    if (hallados.length > 0) return
    const si = await confirmar({
      titulo: '¿Publicar tu sitio?',
      texto: 'Tus clientes verán estos cambios de inmediato en tu sitio.',
      accion: 'Publicar',
    })
    // Leaving here, before publicando is set, means a refusal never shows the button as busy.
    if (!si) return
    setPublicando(true)
    try {
      // A falsy answer is not an error: nothing is announced and onPublicado is not called.
      if (await edicion.publicar()) {
        avisar.exito('¡Listo! Tu sitio ya está publicado.')
        onPublicado?.()
      }
    } catch (causa) {
      avisar.error(mensajeDeError(causa, 'No se pudo publicar.'))
    }
    // Reached after success, a falsy answer and a caught failure alike, so the button does not
    // stay busy.
    setPublicando(false)
  }

  // The question differs by what the editor goes back to: the published design where there is one,
  // the starting template where publicado is null.
  async function descartar(): Promise<void> {
    const si = await confirmar({
      titulo: '¿Descartar los cambios?',
      texto: publicado
        ? 'El editor regresa a lo que está publicado. Lo que cambiaste desde entonces queda en «Historial de versiones».'
        : 'El editor regresa a la plantilla inicial. Lo que hiciste queda en «Historial de versiones».',
      accion: 'Descartar',
      destructiva: true,
    })
    if (!si) return
    try {
      // When edicion does not go through with it, the selection stays as it was and no success is
      // claimed.
      if (!(await edicion.descartar())) return
      // The chosen id belonged to the design just replaced and may have no section in the new one.
      onElegir(null)
      avisar.exito('Cambios descartados.')
    } catch (causa) {
      avisar.error(mensajeDeError(causa))
    }
  }

  // The answer tells DialogoHistorial whether to close. It is false only after a failure, so the
  // person can try again from the open list.
  async function restaurar(version: VersionSitio): Promise<boolean> {
    try {
      const restaurada = await edicion.restaurar(version)
      // The selection is cleared and success announced only if the version was taken; otherwise
      // the dialog closes without a message from here.
      if (restaurada) {
        onElegir(null)
        avisar.exito('Versión cargada en el editor', {
          descripcion: 'Revísala y publícala cuando quieras. Puedes deshacer con ⌘Z.',
          duracionMs: 5_000,
        })
      }
      return true
    } catch (causa) {
      avisar.error(mensajeDeError(causa))
      return false
    }
  }

  // Undo and redo exist twice, as buttons from the md width up and as menu entries below it; their
  // disabled conditions must be kept alike.
  return (
    <div className="ml-auto flex items-center gap-1 sm:gap-2">
      <InsigniaGuardado estado={guardado} sinPublicar={sinPublicar} />
      <div className="flex max-md:hidden">
        <BotonIcono
          icono={Undo2}
          etiqueta="Deshacer"
          title="Deshacer (⌘Z)"
          disabled={historial.pasado.length === 0}
          onClick={edicion.deshacer}
        />
        <BotonIcono
          icono={Redo2}
          etiqueta="Rehacer"
          title="Rehacer (⇧⌘Z)"
          disabled={historial.futuro.length === 0}
          onClick={edicion.rehacer}
        />
      </div>
      <SelectorDispositivo valor={dispositivo} onCambio={onDispositivo} />
      <Menu>
        <MenuDisparador asChild>
          <BotonIcono icono={Ellipsis} etiqueta="Más opciones" />
        </MenuDisparador>
        <MenuContenido>
          {/* A phone's bar has no room for their buttons. */}
          <MenuItem
            className="md:hidden"
            disabled={historial.pasado.length === 0}
            onSelect={edicion.deshacer}
          >
            <Undo2 aria-hidden />
            Deshacer
          </MenuItem>
          <MenuItem className="md:hidden" disabled={historial.futuro.length === 0} onSelect={edicion.rehacer}>
            <Redo2 aria-hidden />
            Rehacer
          </MenuItem>
          {urlSitio && (
            <MenuItem asChild>
              <a href={urlSitio} target="_blank" rel="noreferrer">
                <ExternalLink aria-hidden />
                Ver sitio publicado
              </a>
            </MenuItem>
          )}
          <MenuItem onSelect={() => setConVersiones(true)}>
            <History aria-hidden />
            Historial de versiones
          </MenuItem>
          <MenuSeparador />
          <MenuItem disabled={!hayBorrador && !sinPublicar} onSelect={() => void descartar()}>
            <X aria-hidden />
            Descartar cambios
          </MenuItem>
        </MenuContenido>
      </Menu>
      <Button disabled={yaPublicado} ocupado={publicando} onClick={() => void publicar()}>
        {yaPublicado ? 'Publicado' : 'Publicar'}
      </Button>
      <DialogoProblemas problemas={problemas} onCerrar={() => setProblemas([])} onElegir={onElegir} />
      {conVersiones && (
        <DialogoHistorial
          companyId={companyId}
          onCerrar={() => setConVersiones(false)}
          onRestaurar={restaurar}
        />
      )}
    </div>
  )
}
