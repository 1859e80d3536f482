import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../../server/pruebas/servidor.ts'

const demo = '10000000-0000-4000-8000-000000000000'
const centro = '10000000-0000-4000-8000-000000000001'

let servidor: ServidorDePrueba
let cocinero: string
let plantilla: string

beforeAll(async () => {
  servidor = await abrirServidorDePrueba('supabase', { demo: true })
  cocinero = await uno(`select id from auth.users where email = 'cocinero@demo.test'`)
  plantilla = await uno(
    `select id from checklist_templates where company_id = '${demo}' and name = 'Apertura de cocina'`,
  )
})
afterAll(() => servidor.cerrar())

async function uno(consulta: string): Promise<string> {
  const [fila] = await servidor.base.consultar<Record<string, string>>(consulta)
  return Object.values(fila ?? {})[0] ?? ''
}

/** A pattern for these weekdays, counted from the day that the branch serves: 0 is today's. */
function repetir(desde: number, ...dias: number[]): Promise<string> {
  return uno(`insert into checklist_assignments (branch_id, template_id, assigned_to, due_date, recurring_days)
    select '${centro}', '${plantilla}', '${cocinero}', hoy + ${desde},
      array(select to_char(hoy + d, 'FMday') from unnest(array[${dias}]::int[]) d)
    from privado.jornada('${centro}') hoy returning id`)
}

/** Days from today: what the pattern has given, and when it gives again. */
async function dadas(patron: string) {
  const filas = await servidor.base.consultar<{ dia: number; patron: boolean; status: string }>(
    `select due_date - privado.jornada('${centro}') as dia, id = $1 as patron, status
     from checklist_assignments where id = $1 or pattern_id = $1 order by due_date`,
    [patron],
  )
  return {
    dadas: filas.filter((fila) => !fila.patron).map(({ dia }) => dia),
    sigue: filas.find((fila) => fila.patron)?.dia,
  }
}

/** A zone in which it is this hour now. */
const zonaDonde = (hora: number) =>
  uno(`select name from pg_timezone_names
    where name ~ '^Etc/GMT[+-]' and extract(hour from now() at time zone name) = ${hora} order by name limit 1`)

const correr = () => servidor.base.consultar('select privado.tareas_periodicas()')

test('a repeating checklist is given once on each of its days, from its first one on', async () => {
  const [deHoy, deManana, aFuturo, atrasado] = await Promise.all([
    repetir(0, 0, 2),
    repetir(0, 1),
    repetir(7, 0),
    repetir(-3, -3, -2, 0),
  ])
  await Promise.all([correr(), correr(), correr()])
  await correr()
  expect(await dadas(deHoy)).toEqual({ dadas: [0], sigue: 2 })
  expect(await dadas(deManana)).toEqual({ dadas: [], sigue: 1 })
  expect(await dadas(aFuturo)).toEqual({ dadas: [], sigue: 7 })
  // The server was off for three days.
  expect(await dadas(atrasado)).toEqual({ dadas: [0], sigue: 4 })
  // Of those that nobody did, the last one is left to be seen.
  await servidor.base.ejecutar(`insert into checklist_assignments (branch_id, template_id, assigned_to, due_date, pattern_id)
    select '${centro}', '${plantilla}', '${cocinero}', privado.jornada('${centro}') - n, '${atrasado}' from generate_series(1, 3) n`)
  await correr()
  expect(
    await uno(
      `select string_agg(status, ' ' order by due_date) from checklist_assignments where pattern_id = '${atrasado}'`,
    ),
  ).toBe('cancelled cancelled overdue pending')
})

test('no restaurant’s odd checklist keeps the others’ from falling due, nor does a failing task the next ones', async () => {
  const rara = `insert into checklist_assignments (branch_id, template_id, assigned_to, due_date)
    values ('${centro}', '${plantilla}', '${cocinero}', '5874897-12-31')`
  await expect(servidor.base.consultar(rara)).rejects.toMatchObject({ code: '23514' })

  const deshacer = new Error()
  const prueba = servidor.base.transaccion(async (tx) => {
    await tx.ejecutar(`
      insert into privado.ventas_por_sumar values ('${centro}', now(), 1, 100);
      create or replace function privado.vencer_checklists() returns void language plpgsql as $$
      begin raise exception 'rota'; end $$`)
    expect(await tx.consultar('select privado.tareas_periodicas() as fallo')).toEqual([
      { fallo: 'vencer_checklists: rota' },
    ])
    expect(await tx.consultar('select from privado.ventas_por_sumar')).toEqual([])
    throw deshacer
  })
  await expect(prueba).rejects.toBe(deshacer)
})

test('nobody ends the checklists that he is given', async () => {
  const patron = await repetir(1, 1)
  const suyo = servidor.cliente(await servidor.token(cocinero))
  const { data } = await suyo
    .from('checklist_assignments')
    .update({ status: 'completed' })
    .eq('id', patron)
    .select('id')
  expect(data).toEqual([])
})

test('the server does at its start what fell due while it was off', async () => {
  const deAyer = `select status from checklist_assignments a join checklist_templates t on t.id = a.template_id
    where a.branch_id = '${centro}' and t.name = 'Corte y cierre'`
  expect(await uno(deAyer)).toBe('overdue')
})

test('what is due in the night is due after the evening, and the rest as long as the evening lasts', async () => {
  const deshacer = new Error()
  const prueba = servidor.base.transaccion(async (tx) => {
    // The demo's last tills would make the night of some zones an evening that still lasts.
    await tx.ejecutar(`update cash_register_sessions set opened_at = opened_at - interval '7 days'`)
    const vencidas = async (hora: number, dia: string, abre = '18:00', cierra = '02:00') => {
      await tx.ejecutar(`
        update branches set timezone = '${await zonaDonde(hora)}' where id = '${centro}';
        update privado.business_settings set web_open_time = '${abre}', web_close_time = '${cierra}' where branch_id = '${centro}';
        delete from checklist_assignments where branch_id = '${centro}';
        insert into checklist_assignments (branch_id, template_id, assigned_to, due_date, due_time)
        select '${centro}', '${plantilla}', '${cocinero}', privado.hoy('${demo}', '${centro}') + (${dia}), hora
        from unnest('{null, 00:00, 02:30, 19:00}'::text[]) hora;
        select privado.vencer_checklists()`)
      const filas = await tx.consultar<{ hora: string }>(
        `select coalesce(due_time, 'sin hora') as hora from checklist_assignments where branch_id = '${centro}' and status = 'overdue' order by 1`,
      )
      return filas.map(({ hora }) => hora)
    }
    expect(await vencidas(20, '0')).toEqual(['19:00'])
    expect(await vencidas(1, '-1')).toEqual(['00:00', '19:00'])
    expect(await vencidas(5, '-1')).toEqual(['00:00', '02:30', '19:00', 'sin hora'])
    // A baker's night is the beginning of his day.
    expect(await vencidas(5, '0', '06:00', '14:00')).toEqual(['02:30'])
    throw deshacer
  })
  await expect(prueba).rejects.toBe(deshacer)
})

test.each([
  ['its template is off', `update checklist_templates set is_active = false where id = $1`, () => plantilla],
  ['its person is shut out', `update auth.users set banned_until = 'infinity' where id = $1`, () => cocinero],
  [
    'its person has left the branch',
    `delete from user_branches where user_id = $1 and branch_id = '${centro}'`,
    () => cocinero,
  ],
  ['it was completed', `update checklist_assignments set status = 'completed' where id = $1`, null],
])('it is not given once %s', async (_, cambio, aQuien) => {
  const patron = await repetir(0, 0)
  await servidor.base.consultar(cambio, [aQuien?.() ?? patron])
  await correr()
  expect(await dadas(patron)).toEqual({ dadas: [], sigue: 0 })
  await servidor.base.ejecutar(
    `update checklist_templates set is_active = true; update auth.users set banned_until = null;
     insert into user_branches (user_id, branch_id) values ('${cocinero}', '${centro}') on conflict do nothing`,
  )
})

test('a rejected checklist is done anew, and a finished one stays as it is', async () => {
  const id =
    await uno(`insert into checklist_assignments (branch_id, template_id, assigned_to, due_date, status)
    values ('${centro}', '${plantilla}', '${cocinero}', '2027-01-01', 'in_progress') returning id`)
  const [task_id, ...mas] = (
    await servidor.base.consultar<{ id: string }>('select id from checklist_tasks where template_id = $1', [
      plantilla,
    ])
  ).map((tarea) => tarea.id)
  const suyo = servidor.cliente(await servidor.token(cocinero))
  const poner = async (status: string) =>
    (await suyo.from('checklist_assignments').update({ status }).eq('id', id)).error
  const hacer = async (tarea = task_id) =>
    (
      await suyo
        .from('checklist_task_completions')
        .insert({ branch_id: centro, assignment_id: id, task_id: tarea, completed_by: cocinero })
    ).error?.code
  const hechas = () =>
    uno(`select count(*)::text from checklist_task_completions where assignment_id = '${id}'`)

  expect(await hacer()).toBeUndefined()
  // The same list is open on another phone.
  expect(await hacer()).toBe('23505')
  // One of three tasks is not the whole list, nor is one without its photo.
  const faltan = { message: 'Todavía faltan tareas de este checklist' }
  expect(await poner('pending_approval')).toMatchObject(faltan)
  for (const tarea of mas) expect(await hacer(tarea)).toBeUndefined()
  expect(await poner('pending_approval')).toMatchObject(faltan)
  await servidor.base.consultar(
    `insert into checklist_evidence_photos (branch_id, completion_id, photo_url)
     select branch_id, id, 'foto' from checklist_task_completions where assignment_id = $1`,
    [id],
  )
  const terminar = { status: 'pending_approval', completed_at: '2020-01-01', supervisor_approved_at: null }
  expect((await suyo.from('checklist_assignments').update(terminar).eq('id', id)).error).toBeNull()
  expect(
    await uno(`select (completed_at > now() - interval '1 minute')::text from checklist_assignments
    where id = '${id}'`),
  ).toBe('true')
  expect(await hacer()).toBe('42501')
  await servidor.base.consultar(`update checklist_assignments set status = 'rejected' where id = $1`, [id])
  expect((await poner('pending_approval'))?.message).toContain('hay que volver a hacerlo')
  expect(await hechas()).toBe('3')
  expect(await poner('in_progress')).toBeNull()
  expect(await hechas()).toBe('0')
})

test('what nobody did in time is overdue by the clock of its branch, a pattern never', async () => {
  const asignar = (vence: string, dias = 'null') =>
    uno(`insert into checklist_assignments (branch_id, template_id, assigned_to, due_date, due_time, recurring_days)
      select '${centro}', '${plantilla}', '${cocinero}', momento::date, to_char(momento, 'HH24:MI'), ${dias}
      from (select now() at time zone '${deTarde}' + interval '${vence}' as momento) m returning id`)
  const zona = await uno(`select timezone from branches where id = '${centro}'`)
  const deTarde = await zonaDonde(15)
  await servidor.base.ejecutar(`update branches set timezone = '${deTarde}' where id = '${centro}'`)
  const [tarde, aTiempo, patron] = await Promise.all([
    asignar('-2 minutes'),
    asignar('2 minutes'),
    asignar('-2 minutes', `array['monday']`),
  ])
  await correr()
  const estado = (id: string) => uno(`select status from checklist_assignments where id = '${id}'`)
  expect(await Promise.all([tarde, aTiempo, patron].map(estado))).toEqual(['overdue', 'pending', 'pending'])
  await servidor.base.consultar('update branches set timezone = $1 where id = $2', [zona, centro])
})

test('whoever resolves a repair stands beside it, with the hour at which he did', async () => {
  const admin = await uno(`select id from auth.users where email = 'admin@demo.test'`)
  const { data } = await servidor
    .cliente(await servidor.token(admin))
    .from('repair_tickets')
    .update({ status: 'resolved', resolved_at: '2020-01-01', resolved_by: cocinero })
    .eq('status', 'assigned')
    .select('resolved_by, resolved_at')
    .single()
    .throwOnError()
  expect(data.resolved_by).toBe(admin)
  expect(Date.parse(data.resolved_at)).toBeGreaterThan(Date.now() - 60_000)
})
