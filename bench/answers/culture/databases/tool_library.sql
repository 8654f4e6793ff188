-- The library of tools: members borrow drills instead of buying them.

create function h(k text, n int) returns int language sql immutable as 'select (''x'' || substr(md5(k), 3, 7))::bit(28)::int % n';

create table branch (
  branch_id int primary key,
  name text not null,
  opened_on date not null,
  evening_hours boolean not null
);
insert into branch values
  (1, 'Mill Lane', '2019-04-06', true), (2, 'Old Station', '2020-09-12', false), (3, 'Northgate', '2022-03-05', true);

create table category (
  category_id int primary key,
  name text not null,
  parent_id int references category
);
insert into category values
  (1, 'Power tools', null), (2, 'Garden', null), (3, 'Hand tools', null), (4, 'Ladders and access', null), (5, 'Cleaning', null),
  (6, 'Drills', 1), (7, 'Saws', 1), (8, 'Sanders', 1), (9, 'Mowers', 2), (10, 'Hedge trimmers', 2), (11, 'Pressure washers', 5), (12, 'Measuring', 3);

create table member (
  member_id int generated always as identity primary key,
  name text not null,
  email text,
  street text not null,
  membership text not null check (membership in ('standard', 'family', 'concession')),
  home_branch_id int not null references branch,
  joined_on date not null,
  left_on date,
  referred_by int references member
);
comment on column member.left_on is 'Empty while the person is still a member';
insert into member (name, email, street, membership, home_branch_id, joined_on, left_on, referred_by)
select f || ' ' || l, case when h('em' || i, 12) > 0 then lower(f) || i || '@mail.example' end,
  (1 + h('no' || i, 88)) || ' ' || (array['Tanner Street','Canal Row','Hill Road','Orchard Way','Bell Yard','Weavers Close'])[1 + h('str' || i, 6)],
  (array['standard','standard','standard','family','family','concession'])[1 + h('ms' || i, 6)],
  case when j < '2020-09-12' then 1 when j < '2022-03-05' then 1 + h('hb' || i, 2) else 1 + h('hb' || i, 3) end,
  j, case when h('left' || i, 8) = 0 and j + 200 + h('lt' || i, 500) < '2025-10-15' then j + 200 + h('lt' || i, 500) end,
  case when i > 20 and h('ref' || i, 4) = 0 then 1 + h('refby' || i, 20 + i / 8) end
from (select i, date '2019-04-06' + i * 9 + h('jj' || i, 8) as j,
  (array['Alma','Bilal','Corin','Dina','Emil','Freya','Gareth','Huda','Ines','Jamal','Kirsten','Lorenz','Mona','Neville','Omar','Petra','Rashid'])[1 + i % 17] as f,
  (array['Ashdown','Birch','Castle','Dover','Eastman','Fayed','Grove','Hakim','Irving','Jansen','Kerr','Lund','Mercer','Nasser','Oakes','Pryce'])[1 + i % 16] as l
  from generate_series(1, 264) i) x;

create table tool (
  tool_id int generated always as identity primary key,
  name text not null,
  category_id int not null references category,
  branch_id int not null references branch,
  purchase_price numeric(8,2),
  daily_fee numeric(6,2) not null,
  deposit numeric(6,2) not null,
  condition text not null,
  donated boolean not null,
  acquired_on date not null,
  retired_on date
);
comment on column tool.purchase_price is 'What we paid for it; empty if it was given to us';
insert into tool (name, category_id, branch_id, purchase_price, daily_fee, deposit, condition, donated, acquired_on, retired_on)
select t.name || case when c > 1 then ' no. ' || c else '' end, t.cat, 1 + (t.n + c) % 3,
  case when h('don' || t.n || c, 5) > 0 then t.price + c * 3 end, t.fee, round(t.price / 4, -1) + 5,
  case when h('don' || t.n || c, 5) > 0 and c = 3 then 'new' else (array['good','good','good','worn','broken'])[1 + h('cond' || t.n || c, 5)] end,
  h('don' || t.n || c, 5) = 0, date '2022-03-07' + c * 290 + h('acq' || t.n || c, 280),
  case when h('ret' || t.n || c, 11) = 0 then date '2025-01-10' + h('rd' || t.n, 250) end
from (values
  (1, 'Cordless drill', 6, 119.00, 3.50), (2, 'Hammer drill', 6, 148.00, 4.50), (3, 'Right-angle drill', 6, 132.00, 4.00),
  (4, 'Circular saw', 7, 139.00, 5.00), (5, 'Jigsaw', 7, 84.00, 3.00), (6, 'Mitre saw', 7, 229.00, 7.50), (7, 'Chainsaw', 7, 310.00, 12.00),
  (8, 'Belt sander', 8, 97.00, 3.50), (9, 'Floor sander', 8, 890.00, 24.00), (10, 'Petrol mower', 9, 365.00, 9.00), (11, 'Push mower', 9, 92.00, 2.50),
  (12, 'Hedge trimmer', 10, 126.00, 4.00), (13, 'Long-reach trimmer', 10, 188.00, 6.00), (14, 'Pressure washer', 11, 174.00, 6.50),
  (15, 'Carpet cleaner', 5, 268.00, 11.00), (16, 'Extension ladder', 4, 156.00, 4.00), (17, 'Step ladder', 4, 58.00, 1.50), (18, 'Scaffold tower', 4, 645.00, 18.00),
  (19, 'Laser level', 12, 112.00, 3.00), (20, 'Damp meter', 12, 39.00, 1.00), (21, 'Socket set', 3, 67.00, 1.50), (22, 'Pipe wrench', 3, 28.00, 1.00),
  (23, 'Wheelbarrow', 2, 74.00, 2.00), (24, 'Garden shredder', 2, 299.00, 10.00)
) t (n, name, cat, price, fee), generate_series(1, 3) c
order by c, t.n;

create table loan (
  loan_id int generated always as identity primary key,
  member_id int not null references member,
  tool_id int not null references tool,
  borrowed_on date not null,
  due_on date not null,
  returned_on date,
  days int not null,
  daily_fee numeric(6,2) not null,
  status text not null
);
comment on column loan.status is 'out, returned, lost (never came back, we bought the same again), cancelled (never collected)';
comment on column loan.daily_fee is 'The fee at the time of the loan; the loan costs days * daily_fee';
insert into loan (member_id, tool_id, borrowed_on, due_on, returned_on, days, daily_fee, status)
select m.member_id, t.tool_id, b, b + d,
  case when h('canc' || i, 25) = 0 then null when b + d + late < '2025-10-15' and h('lost' || i, 240) > 0 then b + d + late end, d,
  case when b < '2024-01-01' then round(t.daily_fee * 0.8, 1) else t.daily_fee end,
  case when h('canc' || i, 25) = 0 then 'cancelled' when b + d + late < '2025-10-15' and h('lost' || i, 240) > 0 then 'returned' when b + d + late < '2025-10-15' then 'lost' else 'out' end
from (select i, date '2022-12-28' + i * 34 / 100 + h('b' || i, 25) as b, 1 + h('d' || i, 7) + h('d2' || i, 4) as d,
  case when i > 2900 and i % 3 = 0 then 12 when h('late' || i, 6) = 0 then 1 + h('late2' || i, 14) else - h('early' || i, 2) end as late from generate_series(1, 2980) i) x
join tool t on t.tool_id = case when i % 14 = 0 then 1 else 1 + h('tool' || i, 20 + h('tool2' || i, 52)) end
join member m on m.member_id = 1 + h('mem' || i, 30 + h('mem2' || i, 225))
where b >= t.acquired_on and (t.retired_on is null or b + d + 16 < t.retired_on) and b >= m.joined_on and (m.left_on is null or b + d + 16 < m.left_on) and b < '2025-10-15'
order by b, i;

-- a tool can't be in two places at once
delete from loan l using loan p
where p.tool_id = l.tool_id and p.loan_id < l.loan_id and p.status in ('returned', 'out') and l.borrowed_on < coalesce(p.returned_on, date '2025-12-31');

create table reservation (
  reservation_id int generated always as identity primary key,
  member_id int not null references member,
  tool_id int not null references tool,
  requested_on date not null,
  wanted_from date not null,
  status text not null check (status in ('waiting', 'fulfilled', 'cancelled'))
);
insert into reservation (member_id, tool_id, requested_on, wanted_from, status)
select m.member_id, t.tool_id, r, r + 2 + h('w' || i, 21), case when h('rc' || i, 9) = 0 then 'cancelled' when r + 2 + h('w' || i, 21) > '2025-10-14' then 'waiting' else 'fulfilled' end
from (select i, date '2024-01-03' + i * 2 as r from generate_series(1, 324) i) x
join member m on m.member_id = 1 + h('rm' || i, 180) and m.left_on is null
join tool t on t.tool_id = 1 + h('rt' || i, 48) and t.retired_on is null;

create table volunteer (
  volunteer_id int primary key,
  name text not null,
  branch_id int not null references branch,
  skill text,
  started_on date not null,
  active boolean not null
);
insert into volunteer values
  (1, 'Harriet Lowe', 1, 'electrics', '2019-04-06', true), (2, 'Yusuf Amin', 1, 'sharpening', '2019-11-20', true), (3, 'Dorothy Finch', 2, 'engines', '2020-09-12', true),
  (4, 'Karl Benning', 2, null, '2021-02-08', false), (5, 'Samira Toll', 3, 'electrics', '2022-03-05', true), (6, 'Piers Hadley', 3, 'woodwork', '2022-10-17', true),
  (7, 'Nour Azim', 1, 'engines', '2023-06-01', true), (8, 'Judy Stroud', 2, 'sharpening', '2024-01-15', false), (9, 'Leo Farnham', 3, null, '2025-05-02', true);

create table repair (
  repair_id int generated always as identity primary key,
  tool_id int not null references tool,
  volunteer_id int references volunteer,
  reported_on date not null,
  finished_on date,
  fault text not null,
  parts_cost numeric(7,2)
);
insert into repair (tool_id, volunteer_id, reported_on, finished_on, fault, parts_cost)
select t.tool_id, case when r < '2025-10-01' then 1 + h('v' || i, 7) end, r, case when r + 3 + h('fin' || i, 30) < '2025-10-12' then r + 3 + h('fin' || i, 30) end,
  (array['motor burnt out','cable frayed','blade blunt','handle loose','will not start','battery dead'])[1 + h('fault' || i, 6)],
  case when r + 3 + h('fin' || i, 30) < '2025-10-12' then 4 + h('cost' || i, 58) + h('ct' || i, 20) * 0.05 end
from (select i, date '2023-01-20' + i * 6 as r from generate_series(1, 166) i) x
join tool t on t.tool_id = 1 + h('rtool' || i, 72) and t.acquired_on < r and (t.retired_on is null or t.retired_on > r);

create table payment (
  payment_id int generated always as identity primary key,
  member_id int not null references member,
  paid_on date not null,
  kind text not null check (kind in ('membership', 'late fee', 'donation', 'refund')),
  method text not null,
  amount numeric(8,2) not null
);
comment on column payment.amount is 'Refunds are negative';
insert into payment (member_id, paid_on, kind, method, amount)
select member_id, (joined_on + y * interval '1 year')::date, 'membership', (array['card','card','cash','transfer'])[1 + h('pm' || member_id, 4)],
  case membership when 'family' then 45 when 'standard' then 30 else 12 end
from member, generate_series(0, 6) y where joined_on + y * interval '1 year' < coalesce(left_on, date '2025-10-15')
union all
select member_id, returned_on, 'late fee', case when h('lf' || loan_id, 3) = 0 then 'cash' else 'card' end, (returned_on - due_on) * 2
from loan where returned_on > due_on + 1
union all
select 1 + h('dm' || i, 200), date '2024-01-08' + i * 11, 'donation', 'card', 5 * (1 + h('da' || i, 9)) from generate_series(1, 58) i
union all
select 1 + h('fm' || i, 150), date '2024-02-02' + i * 37, 'refund', 'transfer', -6 - h('fa' || i, 25) from generate_series(1, 16) i
order by 2, 1;

create table workshop (
  workshop_id int primary key,
  title text not null,
  held_on date not null,
  tutor_id int references volunteer,
  branch_id int not null references branch,
  places int not null,
  price numeric(6,2) not null,
  cancelled boolean not null default false
);
insert into workshop values
  (1, 'Sharpen your own chisels', '2024-02-17', 2, 1, 10, 12, false), (2, 'First steps with a drill', '2024-04-13', 1, 1, 14, 0, false),
  (3, 'Mower service day', '2024-05-04', 3, 2, 12, 15, false), (4, 'Build a bird box', '2024-09-21', 6, 3, 16, 18, false),
  (5, 'Rewire a lamp', '2024-11-16', 5, 3, 12, 10, true), (6, 'Sharpen your own chisels', '2025-02-15', 2, 1, 10, 14, false),
  (7, 'Small engines explained', '2025-04-05', 7, 1, 12, 20, false), (8, 'Build a garden bench', '2025-06-14', 6, 3, 8, 35, false),
  (9, 'Hang a door', '2025-09-20', 6, 3, 11, 22, false), (10, 'First steps with a drill', '2025-11-08', 1, 1, 14, 0, false), (11, 'Winter tool care', '2025-11-29', null, 2, 15, 8, false);

create table workshop_signup (
  workshop_id int references workshop,
  member_id int references member,
  signed_up_on date not null,
  attended boolean,
  primary key (workshop_id, member_id)
);
comment on column workshop_signup.attended is 'Empty until the workshop has been held';
insert into workshop_signup
select w.workshop_id, m.member_id, s, case when w.held_on < '2025-10-15' and not w.cancelled then h('att' || w.workshop_id || m.member_id, 6) > 0 end
from workshop w join member m on m.joined_on < w.held_on - 40 and (m.left_on is null or m.left_on > w.held_on)
cross join lateral (select w.held_on - 3 - h('su' || w.workshop_id || m.member_id, 36) as s) x
where h('wk' || w.workshop_id || m.member_id, 1000) < w.places * 4 and s < '2025-10-15';

create view tools_out as
select l.loan_id, t.name as tool, m.name as member, l.due_on
from loan l join tool t using (tool_id) join member m using (member_id)
where l.status = 'out';

drop function h(text, int);
