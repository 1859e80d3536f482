/*
 * Lists the people who administer the platform, adds one by mail address and removes one by a
 * button in his row. Both changes go the same way: a confirmation dialog, one backend call, a
 * notice, then a new reading of the list. Nothing is altered in the list on the spot, so what
 * stands on the page comes from a reading. The form keeps its own state and reaches the page only
 * through onAgregado, which starts that reading.
 */
import { type SubmitEvent, useState } from 'react'
import { useLectura } from '@/core/backend/useLectura.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { fechaPlataforma } from '@/platform/console/fechaPlataforma.ts'
import { llamarPlataforma } from '@/platform/console/llamarPlataforma.ts'
import type { AdminPlataforma } from '@/platform/console/RespuestasPlataforma.ts'
import { useAccesoPlataforma } from '@/platform/console/useAccesoPlataforma.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

/** The last attempt alone is spoken of: an old refusal would seem to belong to it. */
const SOBRE = 'administradores'

/**
 * The remove buttons are disabled while a removal runs and while one admin or none is listed, so
 * the last one left cannot be removed from here.
 */
export function AdminsPlataforma() {
  const { user } = useAuth()
  // Renamed on the way in, because confirmar is already the dialog imported above.
  const { confirmar: confirmarAcceso } = useAccesoPlataforma(user?.id)
  const { datos: admins, cargar } = useLectura({
    clave: ['plataforma_admins'],
    leer: () => llamarPlataforma('plataforma_admins'),
    alFallar: mensajeDeError,
  })

  // The user_id whose removal is under way, or null. One value serves the whole list: the matching
  // row shows its button busy, and the others are disabled until it is null again.
  const [quitando, setQuitando] = useState<string | null>(null)

  // Asks first, then calls the backend by user_id; the mail address serves the question alone. A
  // failure ends in a notice and leaves the list unread, as nothing was changed by it here.
  async function quitar({ user_id, email }: AdminPlataforma) {
    const seguro = await confirmar({
      titulo: `¿Quitar a ${email} como administrador de Tavrix?`,
      accion: 'Quitar',
      destructiva: true,
    })
    if (!seguro) return
    // Set after the answer to the dialog, so that backing out leaves the buttons as they were.
    setQuitando(user_id)
    try {
      await llamarPlataforma('plataforma_admin_quitar', { p_user: user_id })
      avisar.exito('Quitado', {
        sobre: SOBRE,
        descripcion: `Si aún no creó una contraseña nueva, la necesita también en su restaurante: ${location.host}/restablecer`,
        duracionMs: 8_000,
      })
      // Whoever removed himself has nothing more to read here.
      void (user_id === user?.id ? confirmarAcceso() : cargar())
    } catch (causa) {
      avisar.error(mensajeDeError(causa), { sobre: SOBRE })
    }
    // Reached after success and failure alike, since the catch lets nothing through. It does not
    // wait for the reading started above.
    setQuitando(null)
  }

  return (
    <>
      <PageHeader titulo="Administradores de Tavrix" />
      <p className="mb-5 text-pretty text-muted-foreground">
        Ven y operan todas las empresas desde esta consola. La persona debe tener ya una cuenta.
      </p>
      <FormularioAdmin onAgregado={cargar} />
      {admins ? (
        <Tarjeta className="mt-5 py-1">
          <ul className="divide-y">
            {admins.map((admin) => (
              <li
                key={admin.user_id}
                className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2 py-3"
              >
                <div className="min-w-0 grow basis-64 wrap-anywhere">
                  <p className="font-medium">
                    {admin.nombre || admin.email}
                    {admin.user_id === user?.id && ' (tú)'}
                  </p>
                  <p className="text-sm text-muted-foreground">
                    {admin.email} · desde {fechaPlataforma(admin.desde)} · último acceso{' '}
                    {fechaPlataforma(admin.ultimo_acceso, true)}
                  </p>
                </div>
                <Button
                  variant="outline"
                  ocupado={quitando === admin.user_id}
                  disabled={admins.length <= 1 || quitando !== null}
                  aria-label={`Quitar a ${admin.email}`}
                  onClick={() => quitar(admin)}
                >
                  Quitar
                </Button>
              </li>
            ))}
          </ul>
        </Tarjeta>
      ) : (
        <Cargando />
      )}
    </>
  )
}

/**
 * Holds the typed address and the busy state, and tells the page of a success by onAgregado.
 */
function FormularioAdmin({ onAgregado }: { readonly onAgregado: () => unknown }) {
  const [correo, setCorreo] = useState('')
  const [agregando, setAgregando] = useState(false)

  async function agregar(evento: SubmitEvent<HTMLFormElement>) {
    // Without this the browser would submit the form itself and load the page anew.
    evento.preventDefault()
    // Taken before the dialog opens, so the question and the call name the same address, without
    // the blanks around it.
    const elegido = correo.trim()
    const seguro = await confirmar({
      titulo: `¿Agregar a ${elegido} como administrador de Tavrix?`,
      texto:
        'Su contraseña deja de valer en todas partes y su sesión se cierra, también en la caja de su restaurante. ' +
        `Para volver a entrar crea otra en ${location.host}/restablecer. Avísale antes.`,
      accion: 'Agregar',
    })
    if (!seguro) return
    setAgregando(true)
    try {
      // The answer chooses the notice: a truthy one means the old password no longer holds and a
      // warning says where to make another; otherwise a plain success is shown.
      const sinClave = await llamarPlataforma('plataforma_admin_agregar', { p_email: elegido })
      // Emptied on success alone. After a failure the address stays in the field to be corrected.
      setCorreo('')
      if (sinClave) {
        avisar.alerta('Agregado', {
          sobre: SOBRE,
          descripcion: `Su contraseña de antes ya no vale, tampoco en su restaurante: debe crear otra en ${location.host}/restablecer`,
        })
      } else avisar.exito('Agregado', { sobre: SOBRE })
      onAgregado()
    } catch (causa) {
      avisar.error(mensajeDeError(causa), { sobre: SOBRE })
    }
    setAgregando(false)
  }

  return (
    <form onSubmit={agregar} className="flex max-w-lg items-end gap-3">
      <Campo etiqueta="Correo" className="min-w-0 grow">
        <Entrada
          type="email"
          autoComplete="off"
          placeholder="nombre@correo.com"
          value={correo}
          onChange={({ target }) => setCorreo(target.value)}
        />
      </Campo>
      <Button type="submit" ocupado={agregando} disabled={!correo.trim()}>
        Agregar
      </Button>
    </form>
  )
}
