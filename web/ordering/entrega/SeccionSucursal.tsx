/*
 * Tells a delivery customer which branch serves him and lets a pickup customer choose one. For
 * pickup, the branches are ranked from a reference point: the position just shared by the device,
 * or else the place of a saved address. The choice itself lives in `formulario`; only the shared
 * position and the wait for it are kept here.
 */
import { useState } from 'react'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { pedirUbicacion } from '@/core/movil/pedirUbicacion.ts'
import { ErrorDeCampo } from '@/ordering/checkout/ErrorDeCampo.tsx'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import { opcionesSucursal } from '@/ordering/entrega/opcionesSucursal.ts'
import { SelectorSucursalRecoger } from '@/ordering/entrega/SelectorSucursalRecoger.tsx'
import { avisar } from '@/ui/avisos.tsx'

/** Which branch makes the order, where there are several. */
export function SeccionSucursal({ formulario }: { readonly formulario: FormularioCheckout }) {
  const { borrador, cobertura, direcciones, errores, sucursales } = formulario
  const { todas, elegida, deRecoger, elegirDeRecoger, horarioDe } = sucursales
  const [aqui, setAqui] = useState<Punto | null>(null)
  const [ubicando, setUbicando] = useState(false)

  if (borrador.tipo === 'delivery') {
    return cobertura === 'dentro' && elegida ? (
      <p className="text-pretty">
        Te lo prepara <strong>{elegida.name}</strong>, la sucursal que cubre tu dirección.
      </p>
    ) : (
      <p className="text-pretty text-muted-foreground">La sucursal se elige según tu dirección de entrega.</p>
    )
  }

  async function ubicar(): Promise<void> {
    // Checked before the button turns busy, so a browser without geolocation gets its own message
    // at once.
    if (!navigator.geolocation) return avisar.error('Tu navegador no comparte la ubicación')
    setUbicando(true)
    // A rough position is enough to rank branches. If none comes, an earlier one in `aqui` stays
    // in use.
    const lugar = await pedirUbicacion({ aproximada: true })
    setUbicando(false)
    if (lugar) setAqui(lugar)
    else avisar.error('No pudimos obtener tu ubicación')
  }

  // Only this one address is looked at: if the default one has no coordinates, the others are not
  // tried.
  const casa = direcciones.find(({ is_default }) => is_default) ?? direcciones[0]
  // The null checks must come before `Number`, because `Number(null)` is 0 and would place the
  // customer at 0, 0.
  const referencia =
    aqui ??
    (casa && casa.latitude !== null && casa.longitude !== null
      ? { lat: Number(casa.latitude), lng: Number(casa.longitude) }
      : null)
  return (
    <div className="grid gap-2">
      <SelectorSucursalRecoger
        opciones={opcionesSucursal(todas, referencia, horarioDe)}
        elegida={deRecoger?.id ?? null}
        onElegir={elegirDeRecoger}
        onUbicar={() => void ubicar()}
        ubicando={ubicando}
        conUbicacion={referencia !== null}
        error={errores.sucursal && 'err-sucursal'}
      />
      <ErrorDeCampo campo="sucursal" error={errores.sucursal} />
    </div>
  )
}
