/*
 * Asks for the cash a shift begins with and opens the drawer with it. The amount stays as typed
 * text until the form is sent; then it has to pass esImporte, cabeEnCaja and the question of
 * useSeguroDelMonto, in that order. Only after that does abrirCaja run, and its answer picks the
 * notice, goes to the parent as the session and closes the dialog. A failure leaves the dialog
 * open with the amount still in it.
 */
import { useState } from 'react'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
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
  readonly gestor: GestorSincronizacion | null
  readonly onAbierta: (sesion: SesionCaja) => void
  readonly onCerrar: () => void
}

/**
 * The failure notice carries this key, so that the next attempt can withdraw it.
 */
const SOBRE_LA_APERTURA = 'apertura de caja'

/**
 * The keys are the values of tipo in the answer of abrirCaja; a new kind of answer needs an entry
 * here.
 */
const AVISOS = {
  abierta: () => avisar.exito('Caja abierta correctamente'),
  yaAbierta: () => avisar.nota('Ya tenías una caja abierta en esta sucursal: se usa esa.'),
  guardada: () => avisar.exito('Caja abierta sin internet: se registra al volver la conexión.'),
}

/** Begins a shift with the float in the drawer. */
export function AperturaCaja({ sinInternet, gestor, onAbierta, onCerrar }: AperturaCajaProps) {
  const { currentBranch } = useBranch()
  const [fondo, setFondo] = useState('')
  const esSeguro = useSeguroDelMonto()

  async function abrir(): Promise<void> {
    // Without a gestor, sending does nothing and gives no notice.
    if (!gestor) return
    // The order matters: leerImporte is only given a text that esImporte has accepted.
    if (!esImporte(fondo) || !cabeEnCaja(leerImporte(fondo))) {
      avisar.error('Ingresa un monto válido')
      return
    }
    if (!(await esSeguro('fondo', leerImporte(fondo)))) return
    avisar.retirar(SOBRE_LA_APERTURA)
    try {
      const { tipo, sesion } = await abrirCaja({ fondo: leerImporte(fondo), sinInternet, gestor })
      AVISOS[tipo]()
      // The parent has the new session before the dialog is told to close.
      onAbierta(sesion)
      onCerrar()
    } catch (causa) {
      console.error('Error opening register:', causa)
      avisar.error('Error al abrir la caja', { sobre: SOBRE_LA_APERTURA })
    }
  }

  return (
    <DialogoFormulario
      titulo="Apertura de Caja"
      descripcion={`Ingresa el fondo inicial para comenzar tu turno${currentBranch ? ` en ${currentBranch.name}` : ''}`}
      ancho="chico"
      accion="Abrir Caja"
      haciendo="Procesando..."
      onEnviar={abrir}
      onCerrar={onCerrar}
    >
      <Campo etiqueta="Fondo Inicial" ayuda="Cantidad de efectivo con la que inicias el turno">
        <EntradaDinero autoFocus valor={fondo} onCambio={setFondo} />
      </Campo>
    </DialogoFormulario>
  )
}
