/*
 * Lets somebody add photos to the draft of a task and take them out again. A photo comes from the
 * camera dialog or from the device's picker, as the task demands; both ways lead into `agregar`,
 * which makes it smaller and puts it into the draft. The draft belongs to the caller and is
 * changed only through `onCambio`; the one state kept here is whether the camera dialog is open.
 * Photos from before count towards the limits, but appear only as a number.
 */
import { Camera, Check, X } from 'lucide-react'
import { type Dispatch, type SetStateAction, useState } from 'react'
import type { Tarea } from '@/admin/misChecklists/avance.ts'
import { type Borrador, cuantasFotos, type FotoTomada } from '@/admin/misChecklists/Borrador.ts'
import { DialogoCamara } from '@/admin/misChecklists/DialogoCamara.tsx'
import { comprimirImagen } from '@/core/imagenes/comprimirImagen.ts'
import { useVistaDeImagen } from '@/core/imagenes/useVistaDeImagen.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonArchivo } from '@/ui/BotonArchivo.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'

interface FotosDeTareaProps {
  readonly tarea: Tarea
  readonly borrador: Borrador
  /**
   * Takes a function of the draft as well as a draft. `agregar` needs that, since the draft may
   * change while it waits.
   */
  readonly onCambio: Dispatch<SetStateAction<Borrador>>
}

/** The photos of a task, taken with the device's camera; where the task asks for it, in this page. */
export function FotosDeTarea({ tarea, borrador, onCambio }: FotosDeTareaProps) {
  // Earlier and new photos together: 2 stored before and 1 new make 3, and with `max_photos` at 3
  // the button to take more goes away.
  const cuantas = cuantasFotos(borrador)
  const [camara, setCamara] = useState(false)

  // An empty file ends here with a message and leaves the draft as it was; `DialogoCamara` also
  // hands one over when its canvas gives no picture. If making the photo smaller fails, the photo
  // goes in as it was taken, so it is not lost.
  async function agregar(tomada: File, enVivo: boolean): Promise<void> {
    // A phone whose memory is full gives an empty file, which would count as a photo that nobody can see.
    if (tomada.size === 0) return avisar.error('La foto salió vacía: tómala otra vez')
    // Set before the wait: the wizard's buttons are disabled by it, and nobody leaves the task
    // while its photo is not in the draft yet.
    onCambio((antes) => ({ ...antes, preparando: true }))
    // As the camera gives them, three photos take minutes over a kitchen's line.
    const archivo = await comprimirImagen(tomada).then(
      ({ blob }) => new File([blob], tomada.name, { type: blob.type }),
      () => tomada,
    )
    // Works on the draft as it is after the wait, so notes written meanwhile stay. Photo and flag
    // change in one update: the buttons come back only once the photo counts.
    onCambio((antes) => ({
      ...antes,
      fotos: [...antes.fotos, { id: nuevoUuid(), archivo, guardada: false, enVivo }],
      preparando: false,
    }))
  }

  // Goes by id, because places shift when a photo is taken out. The count of earlier photos is not
  // touched.
  function quitar(id: string): void {
    onCambio((antes) => ({ ...antes, fotos: antes.fotos.filter((foto) => foto.id !== id) }))
  }

  // Where the photo must be live, the button opens the camera dialog, which reports whether it
  // was. The picker's photos go in with `enVivo` false, since it may hand over an old one. The
  // names "Foto 1", "Foto 2" number the new photos only, and move up when one is removed.
  return (
    <section className="grid gap-3">
      <div className="flex min-h-13 items-center justify-between gap-3">
        <h4 className="text-sm font-medium tabular-nums">
          Fotos ({cuantas}/{tarea.max_photos})
        </h4>
        {cuantas < tarea.max_photos && tarea.photo_must_be_live && (
          <Button variant="secondary" size="lg" ocupado={borrador.preparando} onClick={() => setCamara(true)}>
            <Camera aria-hidden />
            Tomar Foto
          </Button>
        )}
        {cuantas < tarea.max_photos && !tarea.photo_must_be_live && (
          <BotonArchivo
            nombre="Foto de la tarea"
            accept="image/*"
            capture="environment"
            variant="secondary"
            size="lg"
            ocupado={borrador.preparando}
            onElegir={([tomada]) => void agregar(tomada, false)}
          >
            <Camera aria-hidden />
            Tomar Foto
          </BotonArchivo>
        )}
      </div>
      {borrador.fotosPrevias > 0 && (
        <p className="text-sm text-muted-foreground">Ya guardadas: {borrador.fotosPrevias}</p>
      )}
      {cuantas === 0 ? (
        <div className="rounded-xl border border-dashed px-4 py-5 text-center text-sm text-muted-foreground">
          <p>Toca "Tomar Foto" para abrir la cámara</p>
          <p className="mt-1">Se requieren {tarea.min_photos} foto(s) mínimo</p>
        </div>
      ) : (
        <ul className="grid grid-cols-3 gap-2.5">
          {borrador.fotos.map((foto, lugar) => (
            <li key={foto.id}>
              <Miniatura foto={foto} nombre={`Foto ${lugar + 1}`} onQuitar={() => quitar(foto.id)} />
            </li>
          ))}
        </ul>
      )}
      {camara && (
        <DialogoCamara
          onFoto={(foto, enVivo) => void agregar(foto, enVivo)}
          onCerrar={() => setCamara(false)}
        />
      )}
    </section>
  )
}

interface MiniaturaProps {
  readonly foto: FotoTomada
  readonly nombre: string
  readonly onQuitar: () => void
}

/**
 * A stored photo carries a mark in place of the remove button, so only photos not stored yet can
 * be taken out here.
 */
function Miniatura({ foto, nombre, onQuitar }: MiniaturaProps) {
  // While there is no preview the frame stays empty, but keeps its size and its button.
  const vista = useVistaDeImagen(foto.archivo)
  return (
    <div className="relative aspect-square overflow-hidden rounded-lg border bg-muted">
      {vista && <img src={vista} alt={nombre} className="size-full object-cover" />}
      {foto.guardada ? (
        <span className="absolute right-1 bottom-1 flex items-center gap-1 rounded-full bg-card px-2 py-0.5 text-xs text-success">
          <Check aria-hidden className="size-3.5" />
          Guardada
        </span>
      ) : (
        <BotonIcono
          icono={X}
          variant="secondary"
          etiqueta={`Quitar ${nombre}`}
          onClick={onQuitar}
          className="absolute top-1 right-1 rounded-full shadow-sm"
        />
      )}
    </div>
  )
}
