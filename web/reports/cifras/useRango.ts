import { useState } from 'react'
import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { mesPedido } from '@/core/fechas/mesPedido.ts'
import type { RangoFechas } from '@/core/fechas/RangoFechas.ts'
import { rangoMesActual } from '@/core/fechas/rangoMesActual.ts'
import { finDeMes } from '@/finance/libros/fechasDeLibros.ts'

/**
 * The days that somebody has chosen for a report; until then its branch's current month, or the one that a link asks for.
 * `ultimo` are the days to show: emptied in the calendar, those from before stay until there are new ones.
 */
export function useRango() {
  const zona = zonaHorariaActiva()
  const [elegido, setElegido] = useState(() => ({ rango: alAbrir(), enZona: zona as string | null }))
  // The branch comes after the screen: in Tijuana it is still December when the restaurant's own zone has January.
  if (elegido.enZona !== null && elegido.enZona !== zona) setElegido({ rango: alAbrir(), enZona: zona })
  const { rango } = elegido
  const [ultimo, setUltimo] = useState(rango)
  if (rango.from && rango !== ultimo) setUltimo(rango)
  return { rango, ultimo, elegir: (nuevo: RangoFechas) => setElegido({ rango: nuevo, enZona: null }) }
}

function alAbrir(): RangoFechas {
  const actual = rangoMesActual()
  const mes = mesPedido()
  if (!mes) return actual
  const from = fechaDeTexto(`${mes}-01`)
  const to = fechaDeTexto(finDeMes(`${mes}-01`))
  return to < actual.from ? { from, to } : actual
}
