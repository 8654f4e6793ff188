-- Language school
create type course_level as enum ('A1','A2','B1','B2','C1');
create type enrolment_status as enum ('active','completed','dropped');
create type lesson_status as enum ('scheduled','held','cancelled');
create table teachers (id serial primary key, first_name text not null, last_name text not null, email text not null unique, phone text, hourly_rate numeric(6,2) not null, hired_on date not null, left_on date);
create table rooms (id serial primary key, name text not null unique, seats int not null);
create table courses (id serial primary key, title text not null, language text not null, level course_level not null, teacher_id int not null references teachers(id), room_id int references rooms(id), start_date date not null, end_date date not null, price numeric(8,2) not null, max_students int not null);
create table students (id serial primary key, first_name text not null, last_name text not null, email text, phone text, date_of_birth date, nationality text not null, registered_at timestamp not null);
create table enrolments (id serial primary key, student_id int not null references students(id), course_id int not null references courses(id), enrolled_on date not null, fee numeric(8,2) not null, status enrolment_status not null default 'active', final_score int, unique (student_id, course_id));
create table payments (id serial primary key, enrolment_id int not null references enrolments(id), amount numeric(8,2) not null, method text not null, paid_at timestamp not null, refunded boolean not null default false);
create table lessons (id serial primary key, course_id int not null references courses(id), teacher_id int not null references teachers(id), starts_at timestamp not null, duration_minutes int not null, status lesson_status not null);

insert into teachers (first_name,last_name,email,phone,hourly_rate,hired_on,left_on) values
('Marta','Oliveira','marta@lingua.example','0555 310 442',31.50,'2017-09-04',null),('Stefan','Brandt','stefan@lingua.example','0555 310 587',29.00,'2019-01-14',null),
('Huda','Qasim','huda@lingua.example','0555 311 260',33.00,'2015-09-07',null),('Claire','Dumont','claire@lingua.example',null,28.50,'2021-04-12',null),
('Owen','Pritchard','owen@lingua.example','0555 312 018',30.00,'2018-09-10',null),('Lucia','Ferraro','lucia@lingua.example','0555 312 774',27.00,'2022-09-05',null),
('Javier','Montes','javier@lingua.example','0555 313 091',26.50,'2023-01-16',null),('Bethan','Lloyd','bethan@lingua.example','0555 313 645',27.50,'2020-09-14','2025-07-11'),
('Karim','Mansour','karim@lingua.example','0555 314 209',25.00,'2025-09-01',null),('Ingrid','Vogel','ingrid@lingua.example','0555 314 880',28.00,'2016-01-11','2024-12-20');
insert into rooms (name,seats) values ('Lisbon',14),('Cairo',12),('Vienna',18),('Montreal',10),('Library',8);

-- Eight terms of nine courses.
insert into courses (title,language,level,teacher_id,room_id,start_date,end_date,price,max_students)
select l||' '||v||case when n in (1,2) then ' Intensive' when n%2=0 then ' Evening' else '' end, l, v::course_level,
 case l when 'English' then case when n=0 and s<'2025-07-01' then 8 else 5 end when 'Spanish' then case when n=3 then 1 else 7 end when 'German' then case when n=5 and s<'2024-12-01' then 10 else 2 end when 'French' then 4 when 'Italian' then 6 when 'Arabic' then case when t>5 and t%2=0 then 9 else 3 end end,
 case when t=8 and n>5 then null else 1+(n*3+t)%5 end, s, s+81,
 (array[395,520,545,360,410,375,340,430,385])[n+1]+(t/3)*15+(t*n)%3*5, (array[14,10,10,12,16,12,8,12,10])[n+1]
from (select t,n,(array['2024-06-03','2024-09-09','2025-01-13','2025-04-14','2025-09-08','2026-01-12','2026-04-13','2026-06-29']::date[])[t] s,
 (array['English','English','Spanish','Spanish','English','German','Italian','Arabic','French'])[n+1] l, (array['A1','A2','B1','B2','C1','A2','B1'])[1+(n*2+t*(1+n%2)+n/4)%case when n in (4,6) then 5 else 4 end] v
 from generate_series(1,8) t, generate_series(0,8) n) x order by t,n;

insert into students (first_name,last_name,email,phone,date_of_birth,nationality,registered_at)
select f,l, case when g%41=17 then null else lower(f)||'.'||lower(l)||g||'@mail.example' end, case when g%7=3 then null else '0556 '||(200000+g*1237) end,
 case when g%19=4 then null else date '1961-02-11'+(g*g*13+g*7919)%16400 end,
 (array['Brazilian','Turkish','Syrian','Polish','Brazilian','Ukrainian','Egyptian','Turkish','Brazilian','Vietnamese','Syrian','Portuguese','Polish'])[1+(g*g+g*5)%1013%13], timestamp '2024-05-01'
from (select g,(array['Ana','Emre','Noor','Piotr','Camila','Oksana','Tarek','Zeynep','Rafael','Linh','Samir','Beatriz','Kasia','Mehmet','Layla','Pedro','Yusuf','Irina','Thiago'])[1+g%19] f,
 (array['Almeida','Yilmaz','Haddad','Nowak','Costa','Bondar','Farouk','Demir','Rocha','Tran','Khalil','Pinto','Wozniak','Kaya','Sabbagh','Moreira','Aydin'])[1+g%17] l from generate_series(1,310) g) x;

insert into enrolments (student_id,course_id,enrolled_on,fee,status,final_score)
select st, c.id, least(c.start_date-(g*17)%38+4, date '2026-05-20'-(g*5)%24), round(c.price*case when g%9=2 then 0.9 when g%31=5 then 0.5 else 1 end,2),
 (case when g%13=6 and c.start_date<'2026-05-20' then 'dropped' when c.end_date<'2026-05-20' then 'completed' else 'active' end)::enrolment_status,
 case when c.end_date<'2026-05-20' and g%13<>6 and g%17<>3 then 48+(g*g*3+g*11)%997%52 end
from (select min(g) g, st, co from (select g, 1+(g*g*3+g*101)%1613%302 st, 1+(g*g*5+g*37)%2003%72 co from generate_series(1,760) g) y group by st,co) x join courses c on c.id=co
where not (c.max_students<=8 and g%2=0) order by 3,g;
delete from enrolments e using (select id, row_number() over (partition by course_id order by id) n from enrolments) r, courses c where r.id=e.id and c.id=e.course_id and r.n>c.max_students;
update students s set registered_at=d+interval '9 hours'+(s.id*47%500)*interval '1 minute' from (select student_id, min(enrolled_on) d from enrolments group by 1) x where student_id=s.id;
update students s set registered_at=timestamp '2025-02-03 11:20'+s.id*interval '35 hours' where not exists (select from enrolments where student_id=s.id);

-- In full, or in two halves; some have not paid yet.
insert into payments (enrolment_id,amount,method,paid_at,refunded)
select id, amount, (array['card','card','bank transfer','cash','card','bank transfer','card'])[1+(id*3+part)%7], at, status='dropped' and id%3=0
from (select e.id,e.status,part, case when id%4=1 then case part when 1 then round(fee*0.5,2) else fee-round(fee*0.5,2) end else fee end amount,
 e.enrolled_on+(id%6)+(part-1)*35+interval '9 hours'+(id*53%540)*interval '1 minute' as at from enrolments e, generate_series(1,2) part where (part=1 or id%4=1) and id%37<>11 and not (part=2 and (id%5=0 or status='dropped'))) x
where at<'2026-05-20 10:00' order by at;

insert into lessons (course_id,teacher_id,starts_at,duration_minutes,status)
select id, case when (id*7+w*3+d)%61=8 then 5 else teacher_id end, at, case when title like '%Intensive' then 120 else 90 end,
 (case when (id*11+w*5+d*3)%29=4 then 'cancelled' when at<'2026-05-20 10:00' then 'held' else 'scheduled' end)::lesson_status
from (select c.*,w,d, start_date+w*7+(id%3)+d*2+case when title like '%Evening' then interval '18 hours 30 minutes' else interval '9 hours'+(id%4)*interval '2 hours' end as at from courses c, generate_series(0,11) w, generate_series(0,1) d) x order by at,id;
