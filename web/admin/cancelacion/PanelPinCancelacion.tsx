/*
 * Lets somebody replace the PIN of the current branch, and warns while the one in force is short.
 * The read takes from the backend only whether that PIN is short, so there is no current value to
 * show. Both fields reduce what is typed to digits, the submit handler has faltaEnPin judge the
 * pair, and rpcSeguro sends the new PIN to the backend. After that the fields are emptied and the
 * cached answer is overwritten, so the warning goes without a second read.
 */
import { useQueryClient } from '@tanstack/react-query'
import { type FormEvent, useState } from 'react'
import { faltaEnPin } from '@/admin/cancelacion/faltaEnPin.ts'
import { TarjetaAjustes } from '@/admin/configuracion/TarjetaAjustes.tsx'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { useTarea } from '@/ui/useTarea.ts'

/** Replaces the PIN by which a dish leaves an account that the kitchen already has. Nobody gets to see the one in force. */
export function PanelPinCancelacion() {
  const { currentBranch, currentBranchId: sucursal } = useBranch()
  const cache = useQueryClient()
  // The branch is part of the key, so the answer for one branch is not shown for another. The read
  // and the cache write after saving must share this key, or the warning would outlive the change.
  const clave = ['pin-cancelacion', sucursal]
  const { datos: esCorto } = useLectura({
    clave,
    leer: async () => {
      const { data } = await clienteBackend
        .rpc('pin_cancelacion_estado', { p_branch: sucursal ?? '' })
        .abortSignal(limiteDeEspera())
        .throwOnError()
      // Only an explicit true counts as short: null, or a reply without the field, gives false and
      // so no warning.
      return (data as { readonly corto?: boolean } | null)?.corto === true
    },
    activa: sucursal !== null,
  })
  const [pin, setPin] = useState('')
  const [repetido, setRepetido] = useState('')

  const [guardando, cambiar] = useTarea(async (evento: FormEvent) => {
    evento.preventDefault()
    if (!sucursal) return
    // Checked before anything is sent. On a refusal here or from the backend both entries stay in
    // their fields, so they can be corrected.
    const falta = faltaEnPin(pin, repetido)
    if (falta) return avisar.error(falta)
    const { error } = await rpcSeguro('set_pin_cancelacion', { p_branch: sucursal, p_pin: pin })
    if (error) return avisar.error(mensajeDeError(error))
    setPin('')
    setRepetido('')
    // faltaEnPin lets only six digits through, so the PIN just stored cannot be short and false is
    // known without asking.
    cache.setQueryData(clave, false)
    avisar.exito(
      `PIN para eliminar productos actualizado${currentBranch?.name ? ` en ${currentBranch.name}` : ''}`,
    )
  })

  return (
    <TarjetaAjustes
      titulo="PIN para eliminar productos"
      descripcion="Lo pide Caja al quitar un platillo de una cuenta ya enviada a cocina, y al dar una cortesía o un descuento mayor al 20 %: dáselo solo a quien pueda regalar una cuenta. Cada sucursal puede tener el suyo; por seguridad no se muestra el actual, solo se cambia. Debe tener 6 números."
    >
      {esCorto && (
        <p className="rounded-lg bg-warning/14 p-4 text-sm text-pretty">
          El PIN actual tiene menos de 6 números. Sigue funcionando, pero te sugerimos cambiarlo por uno de 6
          para que sea más difícil de adivinar.
        </p>
      )}
      <form onSubmit={cambiar} className="grid max-w-md gap-4 @lg:grid-cols-2">
        <CampoPin etiqueta="PIN nuevo" valor={pin} onCambio={setPin} />
        <CampoPin etiqueta="Repítelo" valor={repetido} onCambio={setRepetido} />
        <Button type="submit" ocupado={guardando} disabled={!pin || !repetido} className="@lg:col-span-2">
          Cambiar PIN
        </Button>
      </form>
    </TarjetaAjustes>
  )
}

interface CampoPinProps {
  readonly etiqueta: string
  readonly valor: string
  readonly onCambio: (valor: string) => void
}

/**
 * Strips before it cuts, and the order matters: "12-34-56" becomes "123456", whereas cutting to
 * six characters first would keep "12-34-" and leave four digits.
 */
function CampoPin({ etiqueta, valor, onCambio }: CampoPinProps) {
  return (
    <Campo etiqueta={etiqueta}>
      <Entrada
        type="password"
        inputMode="numeric"
        autoComplete="off"
        // Not by `maxLength`, which would cut a pasted "12-34-56" before its hyphens are gone.
        maxLength={undefined}
        value={valor}
        onChange={({ target }) => onCambio(target.value.replace(/\D/g, '').slice(0, 6))}
      />
    </Campo>
  )
}
