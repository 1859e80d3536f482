import { useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera, siLlega } from '@/core/conexion/limiteDeEspera.ts'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { useSeguroDelMonto } from '@/pos/sesion/useSeguroDelMonto.ts'
import type { SesionDeCaja } from '@/reports/caja/SesionDeCaja.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { esImporte, leerImporte } from '@/ui/importe.ts'

interface CerrarSinCajeroProps {
  readonly sesion: SesionDeCaja
  readonly onCerrada: () => Promise<unknown>
}

/** Counts a drawer in place of a cashier who has left or works elsewhere. */
export function CerrarSinCajero({ sesion, onCerrada }: CerrarSinCajeroProps) {
  const [contado, setContado] = useState('')
  const [cerrando, setCerrando] = useState(false)
  const esSeguro = useSeguroDelMonto(sesion.user_id)

  async function cerrar(): Promise<void> {
    if (!esImporte(contado)) {
      avisar.error('Ingresa el efectivo contado')
      return
    }
    if (!(await esSeguro('conteo', leerImporte(contado)))) return
    setCerrando(true)
    const { error } = await clienteBackend
      .from('cash_register_sessions')
      .update({ status: 'closed', actual_cash: leerImporte(contado) })
      .eq('id', sesion.id)
      .eq('status', 'open')
      .abortSignal(limiteDeEspera())
    if (error) avisar.error(palabrasDelError(error, 'Error al cerrar la caja'))
    // Whoever else has closed it meanwhile: the session says what was counted.
    await siLlega(onCerrada())
    setCerrando(false)
  }

  return (
    <form
      className="grid gap-3 rounded-xl border p-4"
      onSubmit={(evento) => {
        evento.preventDefault()
        void cerrar()
      }}
    >
      <p className="text-pretty">
        {sesion.nombre} ya no puede cerrar esta caja. Cuenta el efectivo y ciérrala: queda con tu nombre.
      </p>
      <Campo etiqueta="Efectivo Contado">
        <EntradaDinero valor={contado} onCambio={setContado} />
      </Campo>
      <Button type="submit" ocupado={cerrando}>
        Cerrar Caja
      </Button>
    </form>
  )
}
