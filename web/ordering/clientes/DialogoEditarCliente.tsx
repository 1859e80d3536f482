/*
 * Shows a form dialog with a customer's name, phone and notes, and writes the edits to the
 * customers table. The fields start from the customer passed in and live in local state until the
 * form is sent. Sending checks the phone, looks for another customer with the same digits when the
 * number has changed, and then writes the row. A failure at any of these steps shows an error and
 * leaves the dialog open with what was typed; only a finished write closes it and tells the
 * parent.
 */
import { useState } from 'react'
import { cambiarFila } from '@/core/backend/filas.ts'
import { conTelefono } from '@/core/clientes/conTelefono.ts'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { esTelefono, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'
import { EtiquetaObligatoria } from '@/ordering/clientes/EtiquetaObligatoria.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'

interface DialogoEditarClienteProps {
  readonly cliente: Cliente
  readonly onCambio: () => void
  readonly onCerrar: () => void
}

export function DialogoEditarCliente({ cliente, onCambio, onCerrar }: DialogoEditarClienteProps) {
  const [nombre, setNombre] = useState(cliente.name)
  const [telefono, setTelefono] = useState(cliente.phone)
  const [notas, setNotas] = useState(cliente.notes ?? '')
  // The typed and the stored number go through the same function before they are compared, so a
  // difference that it removes, such as spacing, does not count as a change.
  const digitos = telefonoDiezDigitos(telefono)
  const cambiaTelefono = digitos !== telefonoDiezDigitos(cliente.phone)

  async function guardar(): Promise<void> {
    if (!esTelefono(digitos)) {
      return avisar.error('Teléfono incompleto', {
        descripcion: `Escribe el celular a ${largoTelefono()} dígitos.`,
      })
    }
    try {
      // The lookup runs only for a changed number, so the name or notes of a customer can be
      // edited without asking who else has his phone.
      const otro = cambiaTelefono ? await otroConTelefono(digitos, cliente.id) : null
      if (otro) {
        return avisar.error('Ese teléfono ya existe', {
          descripcion: `Es de ${otro.name || 'otro cliente'}.`,
        })
      }
      // Notes of nothing but spaces are saved as null: "  " trims to "", which is falsy.
      const valores = { name: nombre.trim(), phone: digitos, notes: notas.trim() || null }
      const error = await cambiarFila('customers', cliente, valores)
      // cambiarFila hands its error back; throwing it here sends it to the same message as a
      // failed lookup.
      if (error) throw error
    } catch {
      return avisar.error('Error', { descripcion: 'No se pudo actualizar el cliente' })
    }
    // This stands outside the try, so an exception from the parent's callbacks is not reported as
    // a failed save.
    avisar.exito('Cliente actualizado', { descripcion: 'Los datos del cliente han sido actualizados' })
    onCerrar()
    onCambio()
  }

  return (
    <DialogoFormulario
      titulo="Editar Cliente"
      accion="Guardar"
      disabled={!nombre.trim() || !telefono.trim()}
      onEnviar={guardar}
      onCerrar={onCerrar}
    >
      <Campo etiqueta={<EtiquetaObligatoria>Nombre</EtiquetaObligatoria>}>
        <Entrada
          value={nombre}
          placeholder="Nombre del cliente"
          onChange={({ target }) => setNombre(target.value)}
        />
      </Campo>
      <Campo
        etiqueta={<EtiquetaObligatoria>Teléfono</EtiquetaObligatoria>}
        ayuda={
          cliente.user_id && cambiaTelefono
            ? 'Este cliente entra al sitio con su celular: después del cambio tendrá que entrar con el número nuevo (o con su correo).'
            : undefined
        }
      >
        <Entrada
          type="tel"
          inputMode="numeric"
          value={telefono}
          placeholder="Número de teléfono"
          onChange={({ target }) => setTelefono(target.value)}
        />
      </Campo>
      <Campo etiqueta="Notas (opcional)">
        <AreaTexto
          rows={2}
          value={notas}
          placeholder="Notas adicionales..."
          onChange={({ target }) => setNotas(target.value)}
          className="min-h-18"
        />
      </Campo>
    </DialogoFormulario>
  )
}

/**
 * Finds at most one customer with these digits, leaving out the one being edited. A failed query
 * rejects and ends in the catch of guardar, so it cannot pass for "nobody has this number".
 */
async function otroConTelefono(digitos: string, propio: string): Promise<{ readonly name: string } | null> {
  const { data } = await conTelefono(digitos).neq('id', propio).limit(1).throwOnError()
  return data[0] ?? null
}
