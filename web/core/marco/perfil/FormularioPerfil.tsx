/*
 * Loads a person's profile row, shows it as an editable form and writes the changes back. The
 * outer component reads the row through react-query and mounts the inner form only when data
 * exists, passing the row as the starting state. The inner form keeps two copies, the one on
 * screen and the one known to be stored, so that a save can be limited to what differs. Text waits
 * for the submit button, while a new photo is uploaded and stored at once. The parent learns
 * through onPorGuardar whether typed text is still pending.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Camera } from 'lucide-react'
import { type SubmitEvent, useState, useTransition } from 'react'
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import {
  claveDePerfil,
  guardarPerfil,
  leerPerfil,
  type Perfil,
  subirFoto,
} from '@/core/marco/perfil/perfil.ts'
import { Avatar } from '@/ui/Avatar.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { BotonArchivo } from '@/ui/BotonArchivo.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'

interface FormularioPerfilProps {
  readonly usuario: string
  readonly correo: string
  /** Whether something was typed that is not stored yet. */
  readonly onPorGuardar: (hay: boolean) => void
}

/** Shows the form only once the row has been read: saved before, its empty fields would wipe out the stored ones. */
export function FormularioPerfil({ usuario, correo, onPorGuardar }: FormularioPerfilProps) {
  // Read anew for each opening. Once it has been read, no later failure takes the form and what was typed away.
  const { data, isError, refetch, isFetching } = useQuery({
    queryKey: [...claveDePerfil(usuario), 'formulario'],
    queryFn: () => leerPerfil(usuario),
    gcTime: 0,
    retry: 1,
  })
  // Tested before isError because react-query keeps the last data when a later fetch fails; in the
  // other order, a failed refetch would replace the open form with the error screen.
  if (data) {
    // The email is split off because it is not a field of Perfil, and the whole form state is
    // later handed over as changes. leerPerfil gives an empty string when the person has no
    // contact entry, hence || and not ?? for the fallback to correo.
    const { email, ...perfil } = data
    return (
      <Formulario usuario={usuario} correo={email || correo} onPorGuardar={onPorGuardar} guardado={perfil} />
    )
  }
  if (isError) {
    return (
      <EstadoFallido titulo="No se pudo leer tu perfil" onReintentar={refetch} reintentando={isFetching} />
    )
  }
  return <PerfilCargando />
}

function PerfilCargando() {
  return (
    <div aria-busy="true" className="grid gap-4">
      <Esqueleto className="mx-auto size-24 rounded-full" />
      <Esqueleto className="h-96" />
    </div>
  )
}

interface FormularioProps extends FormularioPerfilProps {
  readonly guardado: Perfil
}

function Formulario({ usuario, correo, onPorGuardar, guardado }: FormularioProps) {
  const cache = useQueryClient()
  // Both states start from the same row: perfil is what the fields show, leido is what the row is
  // known to hold. useState takes its argument only on mount, so a refetch that brings a new
  // guardado does not overwrite what is being typed.
  const [perfil, setPerfil] = useState(guardado)
  const [leido, setLeido] = useState(guardado)
  const [guardando, empezarAGuardar] = useTransition()

  // Marks the form as pending on every edit, even when the text is typed back to what was stored;
  // only a successful submit clears the mark.
  function cambiar(cambios: Partial<Perfil>): void {
    setPerfil((actual) => ({ ...actual, ...cambios }))
    onPorGuardar(true)
  }

  /** Whether the row holds the changes now. */
  async function guardar(cambios: Partial<Perfil>): Promise<boolean> {
    // guardarPerfil resolves to an error or to null, so a truthy result means that the save
    // failed.
    if (await guardarPerfil(usuario, leido, cambios)) {
      avisar.error('Error', { descripcion: 'No se pudo actualizar el perfil' })
      return false
    }
    // Moves the baseline only after a successful save. Say the phone was read as 1, saved as 2 and
    // then typed back to 1: against the old baseline nothing would differ, and the 2 would stay
    // stored.
    setLeido((antes) => ({ ...antes, ...cambios }))
    // Matches by key prefix, so it reaches the menu's query too. That one has an infinite
    // staleTime and would otherwise go on showing the old name and photo.
    void cache.invalidateQueries({ queryKey: ['user-profile'] })
    return true
  }

  function alEnviar(evento: SubmitEvent) {
    evento.preventDefault()
    // The callback returns its promise to the transition, so guardando stays true, and the button
    // busy, until the save has ended.
    empezarAGuardar(async () => {
      if (await guardar(perfil)) {
        onPorGuardar(false)
        avisar.exito('Perfil actualizado', { descripcion: 'Los cambios se guardaron correctamente' })
      }
    })
  }

  // Runs after the upload, with the reference to store. It leaves onPorGuardar alone, since typed
  // text may still be waiting for submit. If the row cannot be written, perfil keeps the new
  // reference while leido keeps the old one, so the next submit sends it again.
  async function alSubirFoto(avatar_url: string) {
    setPerfil((actual) => ({ ...actual, avatar_url }))
    if (await guardar({ avatar_url })) {
      avisar.exito('Foto actualizada', { descripcion: 'Tu foto de perfil se actualizó correctamente' })
    }
  }

  return (
    <form onSubmit={alEnviar} className="grid gap-4">
      <Foto usuario={usuario} perfil={perfil} correo={correo} alSubir={alSubirFoto} />
      <Campo etiqueta="Nombre completo">
        <Entrada
          value={perfil.full_name}
          onChange={(evento) => cambiar({ full_name: evento.target.value })}
          placeholder="Tu nombre completo"
          autoComplete="name"
        />
      </Campo>
      <div className="grid items-start gap-4 sm:grid-cols-[3fr_2fr]">
        <Campo etiqueta="Correo electrónico" ayuda="Lo cambia un administrador en Colaboradores">
          <Entrada value={correo} readOnly className="bg-muted text-muted-foreground" />
        </Campo>
        <Campo etiqueta="Teléfono">
          <Entrada
            type="tel"
            value={perfil.phone}
            onChange={(evento) => cambiar({ phone: evento.target.value })}
            placeholder="Número de teléfono"
            autoComplete="tel"
          />
        </Campo>
      </div>
      <Campo etiqueta="Acerca de mí">
        <AreaTexto
          rows={3}
          value={perfil.bio}
          onChange={(evento) => cambiar({ bio: evento.target.value })}
          placeholder="Una breve descripción sobre ti..."
        />
      </Campo>
      <Button type="submit" ocupado={guardando}>
        {guardando ? 'Guardando...' : 'Guardar Cambios'}
      </Button>
    </form>
  )
}

interface FotoProps {
  readonly usuario: string
  readonly correo: string
  readonly perfil: Perfil
  readonly alSubir: (direccion: string) => Promise<void>
}

function Foto({ usuario, correo, perfil, alSubir }: FotoProps) {
  const [subiendo, empezarASubir] = useTransition()

  function subir(archivo: File): void {
    const alFallar = ({ message }: Error) => void avisar.error('Error', { descripcion: message })
    // Both handlers go into one then, so alFallar hears of a failed upload but not of a failure
    // inside alSubir. The returned chain keeps subiendo true until the row has been written as
    // well, not just the file.
    empezarASubir(() => subirFoto(usuario, archivo).then(alSubir, alFallar))
  }

  return (
    <div className="grid justify-items-center gap-2">
      <div className="relative">
        <Avatar
          nombre={perfil.full_name}
          correo={correo}
          imagen={urlArchivo(perfil.avatar_url)}
          className="size-24 text-2xl"
        />
        <BotonArchivo
          nombre="Foto de perfil"
          accept="image/*"
          onElegir={([archivo]) => subir(archivo)}
          size="icon"
          aria-label="Cambiar foto"
          ocupado={subiendo}
          className="absolute -right-3 -bottom-2 size-10 rounded-full ring-4 ring-popover"
        >
          {!subiendo && <Camera aria-hidden />}
        </BotonArchivo>
      </div>
      <p className="text-xs text-muted-foreground">Haz clic en el ícono para cambiar tu foto</p>
    </div>
  )
}
