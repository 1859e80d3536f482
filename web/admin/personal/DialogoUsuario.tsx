import { useState } from 'react'
import { useNavigate } from 'react-router'
import type { Colaborador } from '@/admin/personal/Colaborador.ts'
import { cambiarMiCuenta } from '@/admin/personal/cambiarMiCuenta.ts'
import { darDeAlta } from '@/admin/personal/darDeAlta.ts'
import { datosDe, type FormaUsuario, revisarUsuario } from '@/admin/personal/FormaUsuario.ts'
import { ROLES } from '@/admin/personal/roles.ts'
import { SelectorSucursales } from '@/admin/personal/SelectorSucursales.tsx'
import { sincronizarSucursales } from '@/admin/personal/sincronizarSucursales.ts'
import { trasVerLoQueDeja } from '@/admin/personal/trasVerLoQueDeja.ts'
import { invocarFuncion } from '@/core/backend/invocarFuncion.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { telefonoDeMuestra } from '@/core/texto/telefono.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaClave } from '@/ui/EntradaClave.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface DialogoUsuarioProps {
  /** Null hires somebody new. */
  readonly colaborador: Colaborador | null
  readonly forma: FormaUsuario
  readonly onForma: (forma: FormaUsuario) => void
  /** Something was written, maybe only a part of it. */
  readonly onCambio: () => void
  readonly onGuardado: () => void
  readonly onCerrar: () => void
}

export function DialogoUsuario({
  colaborador,
  forma,
  onForma,
  onCambio,
  onGuardado,
  onCerrar,
}: DialogoUsuarioProps) {
  const { user } = useAuth()
  const { branches, currentBranchId } = useBranch()
  const navigate = useNavigate()
  const [claveDeAlta] = useState(nuevoUuid)
  const cambiar = (cambios: Partial<FormaUsuario>) => onForma({ ...forma, ...cambios })
  const nuevo = colaborador === null
  // Of one branch there is nothing to choose, unless he still belongs to another that has closed.
  const eligeSucursales =
    branches.length > 1 || branches.some(({ id }) => colaborador && !colaborador.sucursales.includes(id))
  const correo = forma.email.trim().toLowerCase()
  const cambiaMiCorreo =
    colaborador?.id === user?.id && correo !== '' && correo !== colaborador?.email?.toLowerCase()

  async function enviar(): Promise<void> {
    const falta = revisarUsuario(forma, { nuevo, eligeSucursales })
    if (falta) return avisar.error(falta)
    if (cambiaMiCorreo && !(await conSuCorreo())) return
    if (cambiaMiCorreo && !forma.actual) return avisar.error('Escribe tu contraseña actual')
    const guardado = await (colaborador ? actualizar(colaborador) : contratar())
    if (guardado) onGuardado()
  }

  /** The address changes once both mails have been opened: whoever finds a session open would else take the account. */
  async function conSuCorreo(): Promise<boolean> {
    return confirmar({
      titulo: '¿Cambiar tu correo?',
      texto: `Vas a entrar con ${correo}. Revísalo bien: si tiene un error, no podrás volver a entrar ni recuperar tu contraseña.`,
      accion: 'Cambiar',
    })
  }

  async function contratar(): Promise<boolean> {
    // Begun in the open branch he would have to leave it, and whoever leaves one knows its PIN.
    const suya = forma.sucursales.includes(currentBranchId ?? '') ? currentBranchId : forma.sucursales[0]
    const primera = (eligeSucursales && suya) || currentBranchId
    const alta = await darDeAlta(forma, primera, claveDeAlta)
    if (!('id' in alta)) {
      avisar.error('Error al crear usuario', { descripcion: alta.mensaje ?? undefined })
      return false
    }
    const error = eligeSucursales && (await sincronizarSucursales(alta.id, alta.sucursales, forma.sucursales))
    onCambio()
    if (error) {
      // The account is there, so the form has nothing left to send.
      avisar.error('El usuario se creó, pero no se guardaron sus sucursales', {
        descripcion: `${mensajeDeError(error)} Elígelas con “Editar”.`,
      })
    } else avisar.exito('Usuario creado correctamente')
    return true
  }

  async function actualizar({ id, sucursales, ...antes }: Colaborador): Promise<boolean> {
    const propio = id === user?.id
    const nombre = antes.full_name || antes.email
    const cambio = await trasVerLoQueDeja({
      nombre,
      titulo: `¿Cambiar el puesto de ${nombre}?`,
      accion: 'Cambiar',
      hacer: (visto) =>
        invocarFuncion('update-user', {
          user_id: id,
          ...datosDe(forma),
          ...(propio ? { email: antes.email } : forma.password && { password: forma.password }),
          antes: { full_name: antes.full_name, email: antes.email, phone: antes.phone, role: antes.role },
          visto,
        }),
      rechazoDe: ({ fallo }) => fallo?.rechazo,
      ir: navigate,
    })
    if (!cambio) return false
    const { fallo } = cambio.respuesta
    const mia = propio && !fallo ? await cambiarMiCuenta(forma, antes.email) : null
    const rechazo = mia?.tipo === 'rechazado' ? mia.mensaje : null
    const mudanza =
      fallo || !eligeSucursales
        ? { respuesta: null }
        : await trasVerLoQueDeja({
            nombre,
            titulo: `¿Quitarle sucursales a ${nombre}?`,
            accion: 'Quitar',
            hacer: (visto) => sincronizarSucursales(id, sucursales, forma.sucursales, visto),
            rechazoDe: (error) => error,
            ir: navigate,
          })
    onCambio()
    if (!mudanza) return false
    const error = mudanza.respuesta
    if (fallo || error || rechazo) {
      avisar.error('Error al actualizar usuario', {
        sobre: id,
        descripcion: error ? mensajeDeError(error) : (rechazo ?? fallo?.mensaje ?? undefined),
      })
      return false
    }
    if (mia?.tipo === 'porConfirmar') {
      avisar.nota('Falta confirmar tu correo nuevo', {
        descripcion: `Te mandamos un enlace a ${antes.email} y otro a ${forma.email.trim()}. Entrarás con el nuevo cuando abras los dos.`,
        duracionMs: 15_000,
      })
    } else avisar.exito('Usuario actualizado correctamente', { sobre: id })
    return true
  }

  return (
    <DialogoFormulario
      titulo={nuevo ? 'Crear Nuevo Usuario' : 'Editar Usuario'}
      accion={nuevo ? 'Crear Usuario' : 'Guardar'}
      haciendo={nuevo ? 'Creando...' : 'Guardando...'}
      onEnviar={enviar}
      onCerrar={onCerrar}
    >
      <Campo etiqueta="Nombre Completo">
        <Entrada
          autoFocus={nuevo}
          autoComplete="off"
          placeholder="Ana López"
          value={forma.full_name}
          onChange={({ target }) => cambiar({ full_name: target.value })}
        />
      </Campo>
      <Campo etiqueta="Correo Electrónico">
        <Entrada
          type="email"
          autoComplete="off"
          autoCapitalize="none"
          placeholder="ana@ejemplo.com"
          value={forma.email}
          onChange={({ target }) => cambiar({ email: target.value })}
        />
      </Campo>
      {cambiaMiCorreo && (
        <Campo etiqueta="Tu contraseña actual" ayuda="Para cambiar tu correo.">
          <EntradaClave
            autoComplete="current-password"
            value={forma.actual ?? ''}
            onChange={({ target }) => cambiar({ actual: target.value })}
          />
        </Campo>
      )}
      {nuevo && (
        <Campo etiqueta="Contraseña">
          <EntradaClave
            autoComplete="new-password"
            placeholder="••••••••"
            value={forma.password}
            onChange={({ target }) => cambiar({ password: target.value })}
          />
        </Campo>
      )}
      <Campo etiqueta="Rol">
        <Selector
          valor={forma.role}
          onCambio={(role) => cambiar({ role })}
          opciones={ROLES}
          disabled={colaborador?.id === user?.id}
        />
      </Campo>
      {forma.role === 'repartidor' && (
        <Campo etiqueta="Teléfono del Repartidor">
          <Entrada
            type="tel"
            autoComplete="off"
            placeholder={`${largoTelefono()} dígitos: ${telefonoDeMuestra()}`}
            value={forma.phone}
            onChange={({ target }) => cambiar({ phone: target.value })}
          />
        </Campo>
      )}
      {!nuevo && (
        <Campo etiqueta="Contraseña nueva (opcional)" ayuda="Para quien olvidó la suya. Mínimo 8 caracteres.">
          <EntradaClave
            autoComplete="new-password"
            placeholder="Déjalo vacío para no cambiarla"
            value={forma.password}
            onChange={({ target }) => cambiar({ password: target.value })}
          />
        </Campo>
      )}
      {eligeSucursales && (
        <SelectorSucursales valor={forma.sucursales} onCambio={(sucursales) => cambiar({ sucursales })} />
      )}
    </DialogoFormulario>
  )
}
