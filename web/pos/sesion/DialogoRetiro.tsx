import { useState } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { formatearImporte, formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { comoEnMexico } from '@/core/empresa/empresaActual.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import { cabeEnCaja } from '@/pos/sesion/cabeEnCaja.ts'
import { registrarRetiro } from '@/pos/sesion/registrarRetiro.ts'
import { porSumar, resumenVentasSesion } from '@/pos/sesion/resumenVentasSesion.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'
import { useSeguroDelMonto } from '@/pos/sesion/useSeguroDelMonto.ts'
import { veEfectivo } from '@/pos/sesion/veEfectivo.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { Importe, Importes } from '@/ui/Importes.tsx'
import { esImporte, leerImporte } from '@/ui/importe.ts'

const PREDEFINIDOS = [500, 1000, 2000, 5000]
const SOBRE_EL_RETIRO = 'retiro'

interface DialogoRetiroProps {
  readonly abierto: boolean
  readonly onCerrar: () => void
  readonly session: SesionCaja
  readonly onWithdrawalComplete: () => void
  /** True also while only this till knows of the session. */
  readonly sinInternet: boolean
  readonly gestor: GestorSincronizacion | null
}

/** Takes cash out of the drawer during the shift. */
export function DialogoRetiro({ abierto, ...resto }: DialogoRetiroProps) {
  return abierto && <Retirando {...resto} />
}

function Retirando({
  onCerrar,
  session,
  onWithdrawalComplete,
  sinInternet,
  gestor,
}: Omit<DialogoRetiroProps, 'abierto'>) {
  const { role } = useAuth()
  const { currentBranchId } = useBranch()
  const [texto, setTexto] = useState('')
  const [motivo, setMotivo] = useState('')
  const esSeguro = useSeguroDelMonto()
  // Only people who may know what is in the drawer are held to it, and wait for the figure.
  const limitado = veEfectivo(role) && !sinInternet
  const { datos: disponible, falla } = useLectura({
    clave: ['efectivo-en-caja', session, currentBranchId],
    leer: async () => (await resumenVentasSesion(porSumar(session, currentBranchId))).expectedCash,
    activa: limitado,
  })
  const cargando = limitado && disponible === undefined
  const tope = limitado ? (disponible ?? 0) : Number.POSITIVE_INFINITY
  const monto = leerImporte(texto)
  const excede = monto > tope
  const valido = esImporte(texto) && monto > 0 && cabeEnCaja(monto) && !excede

  async function retirar(): Promise<void> {
    if (!(await esSeguro('retiro', monto))) return
    avisar.retirar(SOBRE_EL_RETIRO)
    try {
      const registrado = await registrarRetiro({
        sesion: session,
        monto,
        motivo: motivo.trim(),
        porCola: sinInternet,
        gestor,
      })
      if (registrado) {
        avisar.exito('Retiro registrado', {
          descripcion: `Se retiraron ${formatearImporte(monto)} de la caja`,
        })
      } else {
        avisar.exito('Retiro guardado sin internet', {
          descripcion: `${formatearImporte(monto)} · se registra al volver la conexión.`,
        })
      }
    } catch (causa) {
      console.error('Error al registrar el retiro:', causa)
      avisar.error('Error', {
        descripcion: ['No se pudo registrar el retiro', palabrasDelError(causa, '')]
          .filter(Boolean)
          .join(': '),
        sobre: SOBRE_EL_RETIRO,
      })
      return
    }
    onWithdrawalComplete()
    onCerrar()
  }

  return (
    <DialogoFormulario
      titulo="Retiro Parcial de Efectivo"
      descripcion={
        sinInternet && 'Sin internet: el retiro se guarda en esta Caja y se registra al volver la conexión.'
      }
      accion="Confirmar Retiro"
      haciendo="Procesando..."
      disabled={!valido || !motivo.trim() || cargando}
      onEnviar={retirar}
      onCerrar={onCerrar}
      className="gap-5"
    >
      {cargando && <AvisoDeLectura falla={falla} />}
      {limitado && (
        <Importes className="font-semibold">
          <Importe nombre="Efectivo disponible:" monto={cargando ? '…' : formatearImporte(tope)} />
        </Importes>
      )}
      <div className="grid gap-2">
        <Campo
          etiqueta="Monto a retirar"
          error={excede && !cargando && 'El monto excede el efectivo disponible'}
        >
          <EntradaDinero autoFocus valor={texto} onCambio={setTexto} />
        </Campo>
        <div className="grid grid-cols-4 gap-2">
          {PREDEFINIDOS.map(comoEnMexico).map((cantidad) => (
            <Button
              key={cantidad}
              variant={monto === cantidad ? 'default' : 'outline'}
              disabled={cantidad > tope}
              className="px-1 tabular-nums"
              onClick={() => setTexto(String(cantidad))}
            >
              {formatearMoneda(cantidad, 'corto')}
            </Button>
          ))}
        </div>
      </div>
      <Campo
        etiqueta={
          <>
            Motivo del retiro <span className="text-destructive">*</span>
          </>
        }
      >
        <AreaTexto
          value={motivo}
          onChange={(evento) => setMotivo(evento.target.value)}
          placeholder="Ej: Depósito a banco, Pago a proveedor, Cambio para otra caja..."
        />
      </Campo>
      {limitado && valido && (
        <Importes className="rounded-xl bg-muted p-4">
          <Importe nombre="Efectivo actual:" monto={formatearImporte(tope)} />
          <Importe nombre="Retiro:" monto={formatearImporte(-monto)} />
          <Importe
            nombre="Efectivo restante:"
            monto={formatearImporte(redondearCentavos(tope - monto))}
            destacado
          />
        </Importes>
      )}
    </DialogoFormulario>
  )
}
