import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

let taqueria: Taqueria
beforeAll(async () => {
  taqueria = await abrirTaqueria()
})
afterAll(() => taqueria.cerrar())
beforeEach(() => taqueria.servidor.base.ejecutar('delete from time_clock_entries'))

const checar = (lugar: { p_lat?: number; p_lng?: number; p_margen?: number } = {}) =>
  taqueria.llamar<{ action: string }>('mesero', 'time_clock_punch', { p_branch_id: casa.centro, ...lugar })

const pasar = (tiempo: string) =>
  taqueria.servidor.base.ejecutar(
    `update time_clock_entries set clock_in = clock_in - interval '${tiempo}', clock_out = clock_out - interval '${tiempo}'`,
  )

const turnos = () =>
  taqueria.servidor.base.consultar<{ abierto: boolean }>(
    'select clock_out is null as abierto from time_clock_entries order by clock_in',
  )

test('a punch begins a shift or ends it, and one that comes again changes nothing', async () => {
  expect(await Promise.all([checar(), checar()])).toEqual([{ action: 'in' }, { action: 'in' }])
  expect(await turnos()).toEqual([{ abierto: true }])
  await pasar('9 hours')
  expect(await checar()).toEqual({ action: 'out' })
  expect(await checar()).toEqual({ action: 'out' })
  expect(await turnos()).toEqual([{ abierto: false }])
  await pasar('1 minute')
  expect(await checar()).toEqual({ action: 'in' })
  expect(await turnos()).toEqual([{ abierto: false }, { abierto: true }])
})

test('whoever forgot yesterday’s exit clocks out and in at once, and no press counts twice', async () => {
  const pulsar = (p_accion: 'in' | 'out', p_clave = randomUUID()) =>
    taqueria.llamar<{ action: string }>('mesero', 'time_clock_punch', {
      p_branch_id: casa.centro,
      p_accion,
      p_clave,
    })
  await pulsar('in')
  await pasar('14 hours')
  const [salida, entrada] = [randomUUID(), randomUUID()]
  expect(await pulsar('out', salida)).toEqual({ action: 'out' })
  expect(await Promise.all([pulsar('in', entrada), pulsar('in', entrada)])).toEqual([
    { action: 'in' },
    { action: 'in' },
  ])
  expect(await turnos()).toEqual([{ abierto: false }, { abierto: true }])
  // The exit comes again, hours late: it was for the other shift.
  expect(await pulsar('out', salida)).toEqual({ action: 'out' })
  expect(await pulsar('in')).toEqual({ action: 'in' })
  expect(await turnos()).toEqual([{ abierto: false }, { abierto: true }])
})

test('a shift ends with the access of whoever is shut out, and an administrator corrects it', async () => {
  await checar()
  await pasar('30 hours')
  const { mesero } = taqueria.cuentas
  await taqueria.llamar('admin', 'equipo_acceso', { p_user: mesero, p_activo: false })
  expect(await turnos()).toEqual([{ abierto: false }])
  await taqueria.llamar('admin', 'equipo_acceso', { p_user: mesero, p_activo: true })
  const [turno] = await taqueria.servidor.base.consultar<{ id: string; clock_in: Date }>(
    'select id, clock_in from time_clock_entries',
  )
  const corregir = (horas: number | null, quien: 'admin' | 'encargado' = 'admin') =>
    taqueria.llamar(quien, 'corregir_turno', {
      p_turno: turno?.id,
      p_clock_in: turno?.clock_in,
      p_clock_out: horas === null ? null : new Date(Number(turno?.clock_in) + horas * 3_600_000),
    })
  await expect(corregir(8, 'encargado')).rejects.toThrow('No tienes permiso')
  await expect(corregir(-1)).rejects.toThrow('después de la entrada')
  await expect(corregir(31)).rejects.toThrow('todavía no llega')
  await expect(corregir(null)).rejects.toThrow('Escribe la hora')
  await corregir(8)
  expect(
    await taqueria.servidor.base.consultar(
      `select extract(hour from clock_out - clock_in)::int as horas, corregido_por from time_clock_entries`,
    ),
  ).toEqual([{ horas: 8, corregido_por: taqueria.cuentas.admin }])
  // His form saw the shift open, and its person has left meanwhile.
  const p_clock_in = new Date(Number(turno?.clock_in) + 3_600_000)
  const correccion = { p_turno: turno?.id, p_clock_in, p_clock_out: null, p_misma_salida: true }
  await taqueria.llamar('admin', 'corregir_turno', correccion)
  expect(
    await taqueria.servidor.base.consultar(
      'select extract(hour from clock_out - clock_in)::int as horas from time_clock_entries',
    ),
  ).toEqual([{ horas: 7 }])
  // He is at work, and his screen still shows the shift that was ended for him.
  const p_accion = 'out'
  await expect(
    taqueria.llamar('mesero', 'time_clock_punch', { p_branch_id: casa.centro, p_accion }),
  ).rejects.toThrow('TURNO_CERRADO')
})

test('where the branch has a place, a shift begins there and ends anywhere', async () => {
  const { base } = taqueria.servidor
  await base.ejecutar(`update branches set lat = 19.4172, lng = -99.1618 where id = '${casa.centro}'`)
  await expect(checar()).rejects.toThrow('UBICACION_REQUERIDA')
  const enLaOtra = { p_lat: 19.418, p_lng: -99.1618 }
  await expect(checar(enLaOtra)).rejects.toMatchObject({ message: 'FUERA_DE_SUCURSAL:89', details: '' })
  // Within walls a phone may be so far wrong, and not by a whole town.
  await expect(checar({ p_lat: 19.419, p_lng: -99.1618, p_margen: 5_000 })).rejects.toThrow(
    'FUERA_DE_SUCURSAL:200',
  )
  expect(await checar({ ...enLaOtra, p_margen: 40 })).toEqual({ action: 'in' })
  await base.ejecutar('delete from time_clock_entries')
  const otra = randomUUID()
  await base.ejecutar(`
    insert into branches (id, company_id, name, slug, lat, lng) values ('${otra}', '${casa.empresa}', 'Sur', 'sur', 19.418, -99.1617);
    insert into user_branches values ('${taqueria.cuentas.mesero}', '${otra}')`)
  await expect(checar(enLaOtra)).rejects.toMatchObject({ details: otra })
  expect(await turnos()).toEqual([])
  // The place is known for deliveries alone.
  await base.ejecutar(`update branches set checar_donde_sea = true where id = '${casa.centro}'`)
  await checar()
  await checar()
  expect(await turnos()).toHaveLength(1)
  await base.ejecutar(`update branches set checar_donde_sea = false where id = '${casa.centro}';
    delete from time_clock_entries`)
  expect(await checar({ p_lat: 19.4174, p_lng: -99.162 })).toEqual({ action: 'in' })
  await pasar('1 hour')
  // Closed down while somebody is at work.
  await base.ejecutar(`update branches set is_active = false, lat = null where id = '${casa.centro}'`)
  expect(await checar()).toEqual({ action: 'out' })
  await pasar('1 hour')
  await expect(checar()).rejects.toThrow('inactiva')
  await base.ejecutar(`update branches set is_active = true where id = '${casa.centro}'`)
})
