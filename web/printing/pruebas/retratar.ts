import { expect } from 'vitest'
import { dibujarPapel } from '@/printing/pruebas/dibujarPapel.ts'
import type { Papel } from '@/printing/pruebas/leerPapel.ts'

/** Leaves a picture of the paper in the folder that VITE_RETRATOS names, for whoever changes a layout to look at. */
export async function retratar(nombre: string, papel: Papel): Promise<void> {
  const carpeta: string | undefined = import.meta.env.VITE_RETRATOS
  if (carpeta) await expect(dibujarPapel(papel)).toMatchFileSnapshot(`${carpeta}/${nombre}.svg`)
}
