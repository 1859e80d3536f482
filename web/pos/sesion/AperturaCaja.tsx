import { useState } from 'react'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import type { Encolador } from '@/pos/offline/encolar.ts'
import { abrirCaja } from '@/pos/sesion/abrirCaja.ts'
import { cabeEnCaja } from '@/pos/sesion/cabeEnCaja.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'
import { useSeguroDelMonto } from '@/pos/sesion/useSeguroDelMonto.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { esImporte, leerImporte } from '@/ui/importe.ts'

interface AperturaCajaProps {
  readonly sinInternet: boolean
  readonly gestor: Encolador | null
  readonly onAbierta: (sesion: SesionCaja) => void
  readonly onCerrar: () => void
}

const SOBRE_LA_APERTURA = 'apertura de caja'

/** Begins a shift with the float in the drawer. */
export function AperturaCaja({ sinInternet, gestor, onAbierta, onCerrar }: AperturaCajaProps) {
  const { user } = useAuth()
  const { currentBranch, currentBranchId } = useBranch()
  const [fondo, setFondo] = useState('')
  const [abriendo, setAbriendo] = useState(false)
  const esSeguro = useSeguroDelMonto()

  async function abrir(): Promise<void> {
    if (!user) return
    if (!esImporte(fondo) || !cabeEnCaja(leerImporte(fondo))) {
      avisar.error('Ingresa un monto válido')
      return
    }
    if (!(await esSeguro('fondo', leerImporte(fondo)))) return
    avisar.retirar(SOBRE_LA_APERTURA)
    setAbriendo(true)
    const apertura = await abrirCaja({
      userId: user.id,
      branchId: currentBranchId,
      fondo: leerImporte(fondo),
      sinInternet,
      gestor,
    })
    setAbriendo(false)
    switch (apertura.tipo) {
      case 'fallida':
        avisar.error('Error al abrir la caja', { sobre: SOBRE_LA_APERTURA })
        return
      case 'abierta':
        avisar.exito('Caja abierta correctamente')
        break
      case 'yaAbierta':
        avisar.nota('Ya tenías una caja abierta en esta sucursal: se usa esa.')
        break
      case 'guardada':
        avisar.exito('Caja abierta sin internet: se registra al volver la conexión.')
    }
    onAbierta(apertura.sesion)
    onCerrar()
  }

  return (
    <DialogoFormulario
      titulo="Apertura de Caja"
      descripcion={`Ingresa el fondo inicial para comenzar tu turno${currentBranch ? ` en ${currentBranch.name}` : ''}`}
      ancho="chico"
      accion={abriendo ? 'Procesando...' : 'Abrir Caja'}
      ocupado={abriendo}
      onEnviar={abrir}
      onCerrar={onCerrar}
    >
      <Campo etiqueta="Fondo Inicial" ayuda="Cantidad de efectivo con la que inicias el turno">
        <EntradaDinero autoFocus valor={fondo} onCambio={setFondo} />
      </Campo>
    </DialogoFormulario>
  )
}
